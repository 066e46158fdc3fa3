create table products(
  id text primary key, store_id text not null, barcode text, name text, category text, cost_price numeric,
  price numeric, min_stock numeric, unit text, image text, description text, price_b numeric, min_qty_b integer,
  price_c numeric, min_qty_c integer, auto_switch_tier boolean, has_wholesale boolean, wholesale_barcode text,
  stock numeric not null default 0, is_active boolean not null default true,
  created_at timestamptz not null default now(), updated_at timestamptz not null default now());

create table transactions(
  id text primary key, store_id text not null, date text, time text, cashier text, cashier_nik text, shift text,
  terminal_id text, klerk_id text, items jsonb, subtotal numeric, discount numeric, total numeric, profit numeric,
  payment_method text, cash_amount numeric, change numeric, tax numeric, customer text, member_id text,
  member_name text, member_points_earned numeric, points_redeemed numeric, point_discount numeric,
  payable_amount numeric, created_at timestamptz not null default now());

create table stock_mutations(
  id text primary key, store_id text not null, date text, time text, product_id text, product_name text, type text,
  qty integer, before_stock integer, after_stock integer, note text, operator text,
  created_at timestamptz not null default now());

create table returns(
  id text primary key, store_id text not null, original_trx_id text, date text, time text, cashier text, reason text,
  items jsonb, total_refund numeric, supervisor text, created_at timestamptz not null default now());

create table lpb_records(
  id text primary key, store_id text not null, date text, time text, supplier text, invoice_no text, notes text,
  operator text, items jsonb, total_cost numeric, created_at timestamptz not null default now());

create table waste_records(
  id text primary key, store_id text not null, product_id text, product_name text, qty integer, cost_price numeric,
  total_loss numeric, reason text, operator text, date text, time text,
  created_at timestamptz not null default now());

create table supplier_returns(
  id text primary key, store_id text not null, supplier text, total_amount numeric, status text, reason text,
  operator text, date text, time text, items jsonb, created_at timestamptz not null default now());

create table members(
  id text primary key, store_id text not null, phone text, name text, address text, points numeric,
  total_spent numeric, is_active boolean not null default true, created_at timestamptz not null default now(),
  updated_at timestamptz not null default now());

create trigger copy_account after insert or update on store_licenses
  for each row when (pg_trigger_depth() = 0) execute function internal.copy_account('primary');
