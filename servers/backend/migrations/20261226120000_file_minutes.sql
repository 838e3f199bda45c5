-- Daily minutes include file transcription; the usage page subtracts that to show dictation alone.
create or replace view public.daily_usage_summary with (security_invoker = true) as
select
  user_id,
  (created_at at time zone 'utc')::date as usage_day,
  coalesce(sum(seconds) filter (where kind in ('dictation', 'file')), 0) / 60 as minutes_today,
  coalesce(sum(seconds) filter (where kind = 'file'), 0) / 60 as file_minutes_today,
  count(distinct coalesce(job, id::text)) filter (where kind = 'file') as files_today,
  count(*) filter (where kind = 'prompt') as prompt_actions_today
from public.usage_stats
group by user_id, usage_day;
