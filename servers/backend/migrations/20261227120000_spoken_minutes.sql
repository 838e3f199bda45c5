-- Home subtracts these minutes from the time that typing the words would have taken, so a recording without words adds none.
create or replace view public.daily_usage_summary_v2 with (security_invoker = true) as
select
  user_id,
  (created_at at time zone 'utc')::date as usage_day,
  coalesce(sum(seconds) filter (where kind = 'dictation' and word_count > 0), 0) / 60 as minutes_today,
  coalesce(sum(word_count) filter (where kind = 'dictation'), 0) as words_today
from public.usage_stats
group by user_id, usage_day;
