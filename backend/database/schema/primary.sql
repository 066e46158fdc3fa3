alter table store_licenses add max_terminals integer, add active_terminals jsonb;

-- Tier prices travel inside the description.
create table products(
  id text primary key, store_id text not null, barcode text, name text, category text, cost_price numeric,
  price numeric, min_stock numeric, unit text, image text, description text, stock numeric not null default 0,
  is_active boolean not null default true, created_at timestamptz not null default now(),
  updated_at timestamptz not null default now());

create table transactions(
  id text primary key, store_id text not null, date text, time text, cashier text, cashier_nik text, shift text,
  terminal_id text, klerk_id text, items jsonb, subtotal numeric, discount_amount numeric, grand_total numeric,
  profit numeric, payment_method text, cash_tendered numeric, change_amount numeric, member_id text, member_name text,
  member_phone text, member_points numeric, points_redeemed numeric, point_discount numeric, payable_amount numeric,
  created_at timestamptz not null default now());

create table stock_mutations(
  id text primary key, store_id text not null, date text, time text, type text, product_id text, product_name text,
  barcode text, qty integer, note text, operator text, cost_price numeric, sell_price numeric, reason text,
  created_at timestamptz not null default now());

create table returns(
  id text primary key, store_id text not null, original_trx_id text, date text, time text, cashier text, shift text,
  reason text, restocked boolean, items jsonb, total_refund numeric, created_at timestamptz not null default now());

create table lpb_records(
  id text primary key, store_id text not null, date text, time text, supplier_name text, invoice_no text,
  payment_type text, note text, operator text, items jsonb, total_items numeric, total_qty numeric,
  total_value numeric, created_at timestamptz not null default now());

create table waste_records(
  id text primary key, store_id text not null, product_id text, product_name text, barcode text, qty numeric,
  unit text, cost_price numeric, total_loss numeric, reason text, notes text, operator text, date text, time text,
  created_at timestamptz not null default now());

create table supplier_returns(
  id text primary key, store_id text not null, supplier_name text, product_id text, product_name text, barcode text,
  qty numeric, unit text, cost_price numeric, total_claim numeric, compensation_type text, status text, notes text,
  operator_out text, operator_in text, returned_at timestamptz, resolved_at timestamptz,
  created_at timestamptz not null default now());

create table members(
  id text primary key, store_id text not null, phone text, name text, address text, points numeric,
  total_spend numeric, is_active boolean not null default true, created_at timestamptz not null default now(),
  updated_at timestamptz not null default now());

create trigger copy_account after insert or update on store_licenses
  for each row when (pg_trigger_depth() = 0) execute function internal.copy_account('mirror');
