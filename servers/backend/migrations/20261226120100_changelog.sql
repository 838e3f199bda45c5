create table public.changelog_entries (
  id uuid primary key default gen_random_uuid(),
  created_at timestamptz not null default now(),
  date date not null default (now() at time zone 'utc')::date,
  release_version text not null,
  type text not null default 'feature',
  title text not null,
  summary text,
  -- A list of plain strings.
  details jsonb,
  is_published boolean not null default false
);

alter table public.changelog_entries enable row level security;

create policy "published notes" on public.changelog_entries for select to anon, authenticated
  using (is_published);
