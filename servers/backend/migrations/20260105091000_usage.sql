create table public.usage_stats (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  created_at timestamptz not null default now(),
  kind text not null check (kind in ('dictation', 'file', 'prompt')),
  seconds numeric not null default 0,
  word_count integer not null default 0,
  -- The same for all parts of one file.
  job text
);
create index on public.usage_stats (user_id, created_at);

create table public.daily_user_stats (
  user_id uuid not null references auth.users (id) on delete cascade,
  date date not null,
  words_today integer not null default 0,
  time_saved_today_minutes numeric not null default 0,
  primary key (user_id, date)
);

-- Usage totals of deleted accounts, restored when the owner signs in again with the same address.
-- The local delete-account function archives nothing; a deployment's own function may fill this table.
create table public.archived_usage_stats (
  id uuid primary key default gen_random_uuid(),
  email text not null,
  created_at timestamptz not null,
  kind text not null,
  seconds numeric not null,
  word_count integer not null
);

alter table public.usage_stats enable row level security;
alter table public.daily_user_stats enable row level security;
alter table public.archived_usage_stats enable row level security;

create policy "read own usage" on public.usage_stats for select to authenticated
  using (user_id = (select auth.uid()));
create policy "delete own usage" on public.usage_stats for delete to authenticated
  using (user_id = (select auth.uid()));
create policy "own days" on public.daily_user_stats for all to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

create view public.daily_usage_summary with (security_invoker = true) as
select
  user_id,
  (created_at at time zone 'utc')::date as usage_day,
  coalesce(sum(seconds) filter (where kind = 'dictation'), 0) / 60 as minutes_today,
  coalesce(sum(seconds) filter (where kind = 'file'), 0) / 60 as file_minutes_today,
  count(distinct coalesce(job, id::text)) filter (where kind = 'file') as files_today,
  count(*) filter (where kind = 'prompt') as prompt_actions_today
from public.usage_stats
group by user_id, usage_day;

create view public.daily_usage_summary_v2 with (security_invoker = true) as
select
  user_id,
  (created_at at time zone 'utc')::date as usage_day,
  coalesce(sum(seconds) filter (where kind = 'dictation'), 0) / 60 as minutes_today,
  coalesce(sum(word_count) filter (where kind = 'dictation'), 0) as words_today
from public.usage_stats
group by user_id, usage_day;

create function public.restore_my_archived_usage_stats() returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  with mine as (
    delete from public.archived_usage_stats where email = auth.jwt() ->> 'email'
    returning created_at, kind, seconds, word_count
  )
  insert into public.usage_stats (user_id, created_at, kind, seconds, word_count)
  select auth.uid(), created_at, kind, seconds, word_count from mine;
  return found;
end
$$;
revoke execute on function public.restore_my_archived_usage_stats from public, anon;
grant execute on function public.restore_my_archived_usage_stats to authenticated;
