-- A request runs as one of the three roles, with the store of its token in request.store_id.
do $$
declare
  name text;
begin
  execute format('grant usage on schema %I to anon, store, vendor', current_schema());

  -- Without a policy of its own a role sees an empty table.
  for name in
    select table_name from information_schema.columns
    where table_schema = current_schema() and column_name = 'store_id' and table_name <> 'store_licenses'
  loop
    execute format('alter table %I enable row level security', name);
    execute format('grant select on %I to anon, vendor', name);
    execute format('grant select, insert, update, delete on %I to store', name);
    execute format('create policy own_rows on %I to store using (store_id = current_setting(''request.store_id''))', name);
    execute format('create policy every_row on %I for select to vendor using (true)', name);
  end loop;

  -- Everybody may look a store up, nobody may read a PIN.
  execute (
    select format('grant select(%s) on store_licenses to store, vendor', string_agg(quote_ident(column_name), ', '))
    from information_schema.columns
    where table_schema = current_schema() and table_name = 'store_licenses' and column_name <> 'pin_hash');
end $$;

grant select(id, store_id, store_name, owner_email, whatsapp, last_login_at, created_at, updated_at, edc_settings)
  on store_licenses to anon;
grant update(store_name, whatsapp, edc_settings, updated_at) on store_licenses to store;
alter table store_licenses enable row level security;
create policy every_account on store_licenses for select to anon, store, vendor using (true);
create policy own_account on store_licenses for update to store using (store_id = current_setting('request.store_id'));

create policy master_catalogue on products for select to anon, store using (store_id = 'MASTER' and id like 'FMCG%');
create trigger keep_latest_update before update on products
  for each row execute function internal.keep_latest_update();

grant select on app_config to anon, store, vendor;
