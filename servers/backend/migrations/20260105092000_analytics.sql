create table public.analytics_events (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references auth.users (id) on delete cascade,
  received_at timestamptz not null default now(),
  event_name text not null,
  event_category text,
  occurred_at timestamptz,
  session_id text,
  request_id text,
  app_version text,
  platform text,
  os text,
  locale text,
  service_mode text,
  region_preference text,
  properties jsonb not null
);

create table public.byok_usage (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references auth.users (id) on delete cascade,
  received_at timestamptz not null default now(),
  provider text not null,
  model text not null,
  duration_seconds numeric not null,
  word_count numeric not null,
  token_count numeric not null,
  cost_usd numeric not null,
  usage_kind text not null,
  status text not null,
  error_code text,
  latency_ms numeric
);

create table public.onboarding_survey_answers (
  user_id uuid not null default auth.uid() references auth.users (id) on delete cascade,
  question text not null,
  answers text[] not null,
  platform text,
  app_version text,
  primary key (user_id, question)
);

alter table public.analytics_events enable row level security;
alter table public.byok_usage enable row level security;
alter table public.onboarding_survey_answers enable row level security;

create policy "own events" on public.analytics_events for all to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy "own key usage" on public.byok_usage for all to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy "own answers" on public.onboarding_survey_answers for all to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

create function public.log_analytics_event(
  p_event_name text,
  p_event_category text,
  p_occurred_at timestamptz,
  p_session_id text,
  p_request_id text,
  p_app_version text,
  p_platform text,
  p_os text,
  p_locale text,
  p_service_mode text,
  p_region_preference text,
  p_properties jsonb
) returns uuid language sql set search_path = '' as $$
  insert into public.analytics_events (
    event_name, event_category, occurred_at, session_id, request_id, app_version,
    platform, os, locale, service_mode, region_preference, properties
  )
  values (
    p_event_name, p_event_category, p_occurred_at, p_session_id, p_request_id, p_app_version,
    p_platform, p_os, p_locale, p_service_mode, p_region_preference, p_properties
  )
  returning id
$$;

create function public.log_byok_usage(
  p_provider text,
  p_model text,
  p_duration_seconds numeric,
  p_word_count numeric,
  p_token_count numeric,
  p_cost_usd numeric,
  p_usage_kind text,
  p_status text,
  p_error_code text,
  p_latency_ms numeric
) returns uuid language sql set search_path = '' as $$
  insert into public.byok_usage (
    provider, model, duration_seconds, word_count, token_count, cost_usd, usage_kind, status, error_code, latency_ms
  )
  values (
    p_provider, p_model, p_duration_seconds, p_word_count, p_token_count, p_cost_usd,
    p_usage_kind, p_status, p_error_code, p_latency_ms
  )
  returning id
$$;

create function public.save_onboarding_survey_answer(
  p_question text,
  p_answers text[],
  p_platform text,
  p_app_version text
) returns void language plpgsql set search_path = '' as $$
declare
  options text[] := case p_question
    when 'acquisition_source' then array[
      'youtube', 'tiktok_instagram', 'x_twitter', 'reddit', 'linkedin', 'search', 'ai_assistant', 'friend', 'other'
    ]
    when 'primary_use' then array['messaging', 'email', 'docs', 'ai_prompts', 'code', 'other']
  end;
begin
  if options is null or cardinality(p_answers) = 0 or not p_answers <@ options then
    raise exception 'Unknown question or answer';
  end if;
  insert into public.onboarding_survey_answers (question, answers, platform, app_version)
  values (p_question, p_answers, p_platform, p_app_version)
  on conflict (user_id, question) do update
  set answers = excluded.answers, platform = excluded.platform, app_version = excluded.app_version;
end
$$;
