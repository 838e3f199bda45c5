-- Extra URLs for the on-device models, read before each download. The built-in mirror is the public bucket "models".
create table public.model_download_sources (
  model_id text not null,
  url text not null,
  -- Lower comes first.
  priority integer not null default 100,
  -- False disables the URL, even a built-in one.
  enabled boolean not null default true,
  primary key (model_id, url)
);

alter table public.model_download_sources enable row level security;

create policy "everybody reads" on public.model_download_sources for select to anon, authenticated using (true);
