-- When a store's PIN was changed: tokens that are older count no more, but for those of the device that changed it.
create table if not exists internal.ended_sessions(
  store_id text primary key, ended_at bigint not null, kept_device text);
