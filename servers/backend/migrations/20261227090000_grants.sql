-- What users and visitors may do with our tables. New Supabase projects grant nothing by themselves, and older ones grant everything
-- to everybody, so this gives each role only what it uses. Row-level security still decides which rows.
revoke all on
  public.profiles, public.settings, public.usage_stats, public.daily_user_stats, public.archived_usage_stats,
  public.daily_usage_summary, public.daily_usage_summary_v2, public.analytics_events, public.byok_usage,
  public.onboarding_survey_answers, public.live_sessions, public.changelog_entries, public.model_download_sources,
  public.sync_keys, public.sync_records
  from anon, authenticated;

-- Visitors, who are not signed in.
grant select on public.changelog_entries, public.model_download_sources to anon;

-- Users. They may delete all that is stored about them.
grant select on
  public.changelog_entries, public.model_download_sources, public.daily_usage_summary, public.daily_usage_summary_v2
  to authenticated;
grant select, delete on public.settings, public.usage_stats, public.sync_records to authenticated;
grant select, insert, delete on public.analytics_events, public.byok_usage, public.sync_keys to authenticated;
grant select, insert, update, delete on
  public.profiles, public.daily_user_stats, public.onboarding_survey_answers
  to authenticated;

revoke execute on function
  public.log_analytics_event, public.log_byok_usage, public.save_onboarding_survey_answer
  from public, anon;
grant execute on function
  public.log_analytics_event, public.log_byok_usage, public.save_onboarding_survey_answer
  to authenticated;

-- Servers with the project's secret key: the managed cloud, and a function that archives usage.
grant select, insert, update on public.live_sessions to service_role;
grant select, insert on public.usage_stats to service_role;
grant insert on public.archived_usage_stats to service_role;
