-- The managed cloud's ledger: one reservation and one settlement for each live speech session.
create table public.live_sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  issued_at timestamptz not null default now(),
  reserved_at timestamptz,
  settled_at timestamptz,
  outcome text check (outcome in ('finished', 'cancelled')),
  details jsonb
);

-- There is no policy, so only the managed cloud can read or write this table.
alter table public.live_sessions enable row level security;
