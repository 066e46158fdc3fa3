-- The tables that both endpoints have alike.
create table store_licenses(
  id bigint generated always as identity primary key, store_id text unique not null, store_name text not null default '',
  whatsapp text, owner_email text, pin_hash text, edc_settings jsonb, last_login_at timestamptz,
  created_at timestamptz not null default now(), updated_at timestamptz not null default now());

create table app_config(key text primary key, value jsonb, updated_at timestamptz not null default now());

create table employees(
  store_id text not null, nik text not null, name text not null default '', role text not null default 'KASIR',
  shift text, pin text, can_void boolean, can_retur boolean, can_so boolean, can_financials boolean,
  can_blind_klerk boolean, can_stock_mutation boolean, can_waste_stock boolean, can_manage_products boolean,
  can_manage_employees boolean, can_kasbon boolean, is_active boolean not null default true, status text,
  shift_status text, active_terminal text, created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(), primary key(store_id, nik));

create table klerk_records(
  id text primary key, store_id text not null, date text, time text, cashier_nik text, cashier_name text,
  cashier_role text, shift text, terminal_id text, pos_number text, store_name text, initial_cash numeric,
  cash_sales numeric, cash_refunds numeric, cash_drop_amount numeric, expected_cash numeric, qris_sales numeric,
  edc_sales numeric, transfer_sales numeric, total_trx_count integer, denominations jsonb, physical_cash numeric,
  variance numeric, status text, note text, supervisor text, is_blind_close boolean, transaction_ids jsonb,
  return_ids jsonb, created_at timestamptz not null default now(), updated_at timestamptz, is_active boolean);

create table repack_logs(
  id text primary key, store_id text not null, date text, time text, source_id text, source_name text,
  source_barcode text, source_qty numeric, source_unit text, source_cost_price numeric, target_id text,
  target_name text, target_barcode text, target_qty numeric, target_unit text, target_price numeric, unit_hpp numeric,
  packaging_cost numeric, total_cost numeric, note text, operator text, created_at timestamptz not null default now());

create table expenses(
  id text primary key, store_id text not null, date text, time text, category text, amount numeric, source text,
  note text, cashier text, approver text, shift text, klerk_id text, status text,
  created_at timestamptz not null default now());

create table cash_drops(
  id text primary key, store_id text not null, date text, time text, cashier_name text, cashier_nik text,
  supervisor text, supervisor_nik text, terminal_id text, amount numeric, notes text, klerk_id text, klerked boolean,
  updated_at timestamptz, created_at timestamptz not null default now());

create table attendance(
  id text primary key, store_id text not null, date text, time text, nik text, name text, role text, shift text,
  type text, terminal_id text, notes text, created_at timestamptz not null default now(), updated_at timestamptz);

create table kasbon_records(
  id text primary key, store_id text not null, trx_id text, member_id text, member_name text, member_phone text,
  principal_amount numeric, dp_amount numeric, due_date text, note text, status text, cashier text, shift text,
  terminal_id text, date text, time text, created_at timestamptz not null default now(), updated_at timestamptz);

create table kasbon_payments(
  id text primary key, store_id text not null, kasbon_id text, trx_id text, member_id text, member_name text,
  member_phone text, amount numeric, payment_method text, is_dp boolean, cashier text, cashier_nik text, shift text,
  terminal_id text, klerk_id text, date text, time text, note text, created_at timestamptz not null default now());
