-- A request runs as one of these roles, with the store of its token in request.store_id.
create role anon;
create role store;
create role vendor;
grant usage on schema public to anon, store, vendor;

-- Without a policy of its own a role sees an empty table.
do $$
declare
  name text;
begin
  for name in
    select table_name from information_schema.columns
    where table_schema = 'public' and column_name = 'store_id' and table_name <> 'store_licenses'
  loop
    execute format('alter table %I enable row level security', name);
    execute format('grant select on %I to anon, vendor', name);
    execute format('grant select, insert, update, delete on %I to store', name);
    execute format('create policy own_rows on %I to store using (store_id = current_setting(''request.store_id''))', name);
    execute format('create policy every_row on %I for select to vendor using (true)', name);
  end loop;
end $$;

create policy master_catalogue on products for select to anon, store
  using (store_id = 'MASTER' and id like 'FMCG%');

grant select on app_config to anon, store, vendor;

-- Everybody may look a store up, nobody may read a PIN.
grant select(id, store_id, store_name, owner_email, whatsapp, last_login_at, created_at, updated_at, edc_settings)
  on store_licenses to anon;
do $$
begin
  execute (
    select format('grant select(%s) on store_licenses to store, vendor', string_agg(quote_ident(column_name), ', '))
    from information_schema.columns
    where table_schema = 'public' and table_name = 'store_licenses' and column_name <> 'pin_hash');
end $$;
grant update(store_name, whatsapp, edc_settings, updated_at) on store_licenses to store;
alter table store_licenses enable row level security;
create policy every_account on store_licenses for select to anon, store, vendor using (true);
create policy own_account on store_licenses for update to store
  using (store_id = current_setting('request.store_id'));

-- Other tills pull products by updated_at: if it moved back, they would miss a change of stock.
create function internal.keep_latest_update() returns trigger language plpgsql as $$
begin
  new.updated_at := greatest(new.updated_at, old.updated_at);
  return new;
end $$;
create trigger keep_latest_update before update on products
  for each row execute function internal.keep_latest_update();

-- What the realtime channels have still to tell.
create unlogged table internal.changes(id bigint generated always as identity primary key, change json not null);
create function internal.record_change() returns trigger language plpgsql security definer as $$
begin
  insert into internal.changes(change) values (
    json_build_object('table', tg_table_name, 'type', tg_op, 'record', to_json(new), 'old_record', to_json(old)));
  return null;
end $$;
do $$
declare
  name text;
begin
  foreach name in array
    array['app_config', 'returns', 'transactions', 'products', 'stock_mutations', 'members', 'expenses']
  loop
    execute format(
      'create trigger record_change after insert or update or delete on %I
        for each row execute function internal.record_change()', name);
  end loop;
end $$;
