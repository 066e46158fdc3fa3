-- What belongs to the server: the roles of its callers, its own tables, and what the endpoints' triggers do.
drop role if exists anon, store, vendor;
create role anon;
create role store;
create role vendor;

create schema internal;

create table internal.refresh_tokens(
  token_hash text primary key, endpoint text not null, store_id text not null, device_id text,
  created_at timestamptz not null default now());

-- What the realtime channels have still to tell.
create unlogged table internal.changes(id bigint generated always as identity primary key, change json not null);

create function internal.record_change() returns trigger language plpgsql security definer as $$
begin
  insert into internal.changes(change) values (
    json_build_object('table', tg_table_name, 'type', tg_op, 'record', to_json(new), 'old_record', to_json(old)));
  return null;
end $$;

-- Other tills pull products by updated_at: if it moved back, they would miss a change of stock.
create function internal.keep_latest_update() returns trigger language plpgsql as $$
begin
  new.updated_at := greatest(new.updated_at, old.updated_at);
  return new;
end $$;

-- A store account is the same on both endpoints; nothing else is copied from one to the other.
create function internal.copy_account() returns trigger language plpgsql security definer as $$
begin
  execute format(
    'insert into %I.store_licenses(
       store_id, store_name, whatsapp, owner_email, pin_hash, edc_settings, last_login_at, created_at, updated_at)
     select $1.store_id, $1.store_name, $1.whatsapp, $1.owner_email, $1.pin_hash, $1.edc_settings, $1.last_login_at,
       $1.created_at, $1.updated_at
     on conflict (store_id) do update set
       store_name = excluded.store_name, whatsapp = excluded.whatsapp, owner_email = excluded.owner_email,
       pin_hash = excluded.pin_hash, edc_settings = excluded.edc_settings, last_login_at = excluded.last_login_at,
       updated_at = excluded.updated_at',
    tg_argv[0]) using new;
  return null;
end $$;
