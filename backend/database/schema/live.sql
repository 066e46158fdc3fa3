-- The tables whose changes the realtime channels tell of.
do $$
declare
  name text;
begin
  foreach name in array
    array['app_config', 'returns', 'transactions', 'products', 'stock_mutations', 'members', 'expenses',
      'klerk_records', 'lpb_records', 'repack_logs', 'waste_records', 'supplier_returns', 'attendance',
      'kasbon_records', 'kasbon_payments']
  loop
    execute format(
      'create or replace trigger record_change after insert or update or delete on %I
         for each row execute function internal.record_change()', name);
  end loop;
end $$;
