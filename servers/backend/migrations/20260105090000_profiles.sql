create table public.profiles (
  id uuid primary key references auth.users (id) on delete cascade,
  email text not null default '',
  service_mode text,
  provider_choice text,
  region_preference text default 'eu',
  tos_accepted_at timestamptz,
  privacy_accepted_at timestamptz,
  onboarding_completed_at timestamptz,
  timezone text,
  desktop_provider_mode text,
  desktop_provider_mode_updated_at timestamptz,
  created_at timestamptz not null default now()
);

create table public.settings (
  user_id uuid primary key references auth.users (id) on delete cascade,
  settings jsonb not null default '{}'
);

alter table public.profiles enable row level security;
alter table public.settings enable row level security;

create policy "own profile" on public.profiles for all to authenticated
  using (id = (select auth.uid())) with check (id = (select auth.uid()));
create policy "own settings" on public.settings for all to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
