-- End-to-end encrypted sync. Nothing here can be read without the recovery key, which only the user has.
create table public.sync_keys (
  user_id uuid primary key references auth.users (id) on delete cascade,
  key_version integer not null,
  wrapped_dk text not null,
  kdf_salt text not null,
  kdf_params jsonb not null,
  consent_version text not null,
  created_at timestamptz not null default now()
);

-- Records are deleted with the key row, because they could no longer be decrypted.
create table public.sync_records (
  user_id uuid not null references public.sync_keys (user_id) on delete cascade,
  category text not null check (category in ('glossary', 'replacement', 'voice_command', 'ask_memory', 'history')),
  record_id text not null check (record_id ~ '^[0-9a-f]{32}$'),
  version integer not null check (version > 0),
  seq bigint not null,
  deleted boolean not null,
  ciphertext text check ((ciphertext is null) = deleted),
  primary key (user_id, category, record_id)
);

create index sync_records_by_seq on public.sync_records (user_id, seq);

create sequence public.sync_records_seq;
revoke all on sequence public.sync_records_seq from anon, authenticated;

alter table public.sync_keys enable row level security;
alter table public.sync_records enable row level security;

-- No policy allows an update, and records are written by sync_put_records only.
create policy "read own key" on public.sync_keys for select to authenticated using (user_id = (select auth.uid()));
create policy "add own key" on public.sync_keys for insert to authenticated with check (user_id = (select auth.uid()));
create policy "delete own key" on public.sync_keys for delete to authenticated using (user_id = (select auth.uid()));
create policy "read own records" on public.sync_records for select to authenticated
  using (user_id = (select auth.uid()));
create policy "delete own records" on public.sync_records for delete to authenticated
  using (user_id = (select auth.uid()));

-- Accepts a write only when its version is one above the stored one, so the first of two devices wins.
create function public.sync_put_records(p_records jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  caller uuid := auth.uid();
  item record;
  stored_version integer;
  new_seq bigint;
  results jsonb[] := '{}';
begin
  -- The lock makes an account's writes commit in seq order. Without it, a pull could skip an uncommitted write.
  perform from public.sync_keys where user_id = caller for update;
  if not found then
    raise exception 'Sync is not on for this account' using errcode = 'P0002';
  end if;

  for item in
    select * from jsonb_to_recordset(p_records)
      as given (category text, record_id text, version integer, deleted boolean, ciphertext text)
  loop
    select version into stored_version from public.sync_records
    where user_id = caller and category = item.category and record_id = item.record_id;
    stored_version := coalesce(stored_version, 0);

    if item.version = stored_version + 1 then
      new_seq := nextval('public.sync_records_seq');
      insert into public.sync_records (user_id, category, record_id, version, seq, deleted, ciphertext)
      values (
        caller, item.category, item.record_id, item.version, new_seq, item.deleted,
        case when not item.deleted then item.ciphertext end
      )
      on conflict (user_id, category, record_id) do update
      set version = excluded.version, seq = excluded.seq, deleted = excluded.deleted, ciphertext = excluded.ciphertext;
      results := results || jsonb_build_object(
        'record_id', item.record_id, 'category', item.category, 'status', 'ok', 'version', item.version, 'seq', new_seq
      );
    else
      results := results || jsonb_build_object(
        'record_id', item.record_id, 'category', item.category, 'status', 'conflict', 'version', stored_version
      );
    end if;
  end loop;

  delete from public.sync_records
  where user_id = caller and category = 'history' and seq <= (
    select seq from public.sync_records where user_id = caller and category = 'history'
    order by seq desc offset 1000 limit 1
  );
  return to_jsonb(results);
end
$$;

revoke execute on function public.sync_put_records from public, anon;
grant execute on function public.sync_put_records to authenticated;
