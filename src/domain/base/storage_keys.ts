/*
 * Every key of the two key-value stores, in the table of its owner, which says when it goes. A `…_PREFIX` is followed by
 * the normalised store id: an owner may look at several shops on one device. Devices have their values under these texts,
 * and lose them when one is changed.
 */

/** The device's: they stay, whoever uses it. */
const DEVICE_KEYS = {
  INSTALLED: 'drovi_pos_installed',
  EPOCH: 'drovi_pos_epoch',
  DEVICE_ID: 'drovi_pos_device_id',
  LEGACY_DEVICE_ID: 'drovipos_device_id',
  TERMINAL_SLOT: 'drovi_pos_terminal_slot',
  PRIMARY_TAB_ID: 'drovi_pos_primary_tab_id',
  PRIMARY_TAB_BEAT: 'drovi_pos_primary_tab_beat',
  LAST_BT_PRINTER: 'drovi_pos_last_bt_printer',
  PRINTER_ASKED_ON: 'drovi_pos_printer_asked_on',
  WELCOME_SEEN: 'drovipos_welcome_seen',
  ONBOARDING_SEEN: 'drovipos_onboarding_seen',
  DEMO_EMPLOYEES_PURGED: 'drovi_pos_demo_purged_v3',
  DEMO_ATTENDANCE_PURGED: 'drovi_pos_demo_att_purged_v1',
  // The printer's among them. A logout writes them anew.
  SETTINGS: 'drovi_pos_settings',
  // Stands in the object store as well
  LISTS_REPLACED_AT: 'drovi_pos_lists_replaced_at',

  // The backend and the owner page
  CLOUD_MIRROR_URL: 'drovi_pos_cloud_mirror_url',
  CLOUD_MIRROR_KEY: 'drovi_pos_cloud_mirror_key',
  OWNER_SUPABASE_URL: 'drovi_pos_owner_supabase_url',
  OWNER_SUPABASE_KEY: 'drovi_pos_owner_supabase_key',
  OWNER_THEME: 'drovi_pos_owner_theme',

  // The vendor's configuration, and the hand-off from the vendor's site
  ABOUT_CONFIG: 'drovipos_about_config',
  GATEWAY_CONFIG: 'drovipos_gateway_config',
  CUSTOM_PRICING: 'drovipos_custom_pricing',
  VENDOR_SSO_STORE_ID: 'drovipos_vendor_sso_store_id',
  VENDOR_SSO_STORE_PIN: 'drovipos_vendor_sso_store_pin',
  VENDOR_SSO_JWT: 'drovipos_vendor_sso_jwt',
  VENDOR_SSO_TOKEN: 'drovipos_vendor_sso_token',
  VENDOR_SSO_IS_ADMIN: 'drovipos_vendor_sso_is_admin',
  VENDOR_SSO_TIME: 'drovipos_vendor_sso_time',
} as const

/** Which shop the device serves, and its right to ask the backend. They end with the logout, after all else. */
export const ACCOUNT_KEYS = {
  LICENSE: 'drovi_pos_license',
  ACTIVE_STORE_ID: 'drovipos_active_store_id',
  ACTIVE_STORE_NAME: 'drovipos_active_store_name',
  OWNER_STORE_ID: 'drovi_pos_owner_store_id',
  STORE_AUTH_PREFIX: 'drovipos_store_auth_',
} as const

/** The shop's: they end when the device is emptied. */
export const SHOP_KEYS = {
  // The work at the till
  ACTIVE_EMPLOYEE: 'drovi_pos_active_employee',
  LAST_ACTIVE_NIK: 'drovi_pos_last_active_nik',
  ACTIVE_SHIFT: 'drovi_pos_active_shift',
  ACTIVE_SHIFT_CASHIER: 'drovi_pos_active_shift_cashier',
  LOCKED_CASHIER_NIK: 'drovi_pos_locked_cashier_nik',
  ACTIVE_CART: 'drovi_pos_active_cart',
  PENDING_CART: 'drovi_pos_pending_cart',
  QUICK_FAV_IDS: 'velmoran_quick_fav_ids',
  WRONG_PINS: 'drovi_pos_wrong_pins',
  ASKED_ABOUT_COUNT: 'drovi_pos_asked_about_count',

  // Short copies of the lists, written by the saves of `pos` only
  PRODUCTS: 'drovi_pos_products',
  TRANSACTIONS: 'drovi_pos_transactions',
  MUTATIONS: 'drovi_pos_mutations',
  KLERK_HISTORY: 'drovi_pos_klerk_history',
  RETURNS: 'drovi_pos_returns',
  LPB_RECORDS: 'drovi_pos_lpb_records',
  WASTE_RECORDS: 'drovi_pos_waste_records',
  LEGACY_WASTE: 'drovi_pos_waste',
  SUPPLIER_RETURNS: 'drovi_pos_supplier_returns',
  REPACK_LOGS: 'drovi_pos_repack_logs',
  CASH_DROPS: 'drovi_pos_cashdrops',
  EXPENSES: 'drovi_pos_expenses',
  HOLD_CARTS: 'drovi_pos_hold_carts',
  MEMBERS: 'drovi_pos_members',
  EMPLOYEES: 'drovi_pos_employees',
  ATTENDANCE: 'drovi_pos_attendance',
  KASBON_RECORDS: 'drovi_pos_kasbon_records',
  KASBON_PAYMENTS: 'drovi_pos_kasbon_payments',
  LATEST_AUTO_SNAPSHOT: 'drovi_pos_latest_auto_snapshot',

  // The sync
  STORE_AUTH: 'drovipos_store_auth',
  PRODUCTS_DIRTY: 'drovi_pos_products_dirty',
  MEMBERS_DIRTY: 'drovi_pos_members_dirty',
  EMPLOYEES_DIRTY: 'drovi_pos_employees_dirty',
  SETTINGS_DIRTY: 'drovi_pos_settings_dirty',
  CLEAR_FMCG_DIRTY: 'drovi_pos_clear_fmcg_dirty',
  CATALOG_BOOTSTRAPPED_PREFIX: 'drovi_pos_catalog_bootstrapped_v1_',
  DELTA_PULL_PREFIX: 'drovi_pos_delta_pull_v1_',
  SENT_PINS_PREFIX: 'drovi_pos_sent_pins_v1_',
  STORE_PIN_UNSENT: 'drovi_pos_store_pin_unsent',
  STOCK_BASELINE_PREFIX: 'drovi_pos_stock_baseline_v1_',
  STOCK_LAST_PULL_PREFIX: 'drovi_pos_stock_lastpull_v1_',

  // The owner page. The store's name stands in the session store as well.
  OWNER_VISIT: 'drovi_pos_owner_visit',
  OWNER_STORE_NAME_PREFIX: 'drovi_pos_owner_store_name_',
  OWNER_PIN_HASH_PREFIX: 'drovi_pos_owner_pin_hash_',
  OWNER_SNAPSHOT_PREFIX: 'drovi_pos_owner_snapshot_',

  // Left by earlier versions: read or removed, never written
  LEGACY_LICENSE: 'drovipos_license_data',
  LEGACY_STORE_ID: 'drovi_pos_store_id',
  LEGACY_STORE_NAME: 'drovi_pos_store_name',
  LEGACY_STORE_ADDRESS: 'drovi_pos_store_address',
  LEGACY_STORE_PHONE: 'drovi_pos_store_phone',
  LEGACY_LOCKED_CASHIER_NAME: 'drovi_pos_locked_cashier_name',
  LEGACY_OWNER_STORE_NAME: 'drovi_pos_owner_store_name',
  LEGACY_OWNER_ADDRESS: 'drovi_pos_owner_address',
  LEGACY_OWNER_PHONE: 'drovi_pos_owner_phone',
  LEGACY_OWNER_PIN_HASH: 'drovi_pos_owner_pin_hash',
  LEGACY_OWNER_AUTH_TOKEN: 'drovi_pos_owner_auth_token',
  LEGACY_VERIFIED_OWNER_PIN: 'drovi_pos_verified_owner_pin',
} as const

/** The tab's, in the session store. */
const TAB_KEYS = {
  TAB_ID: 'drovi_pos_tab_id',
  PAGE_LEFT_AT: 'drovi_pos_page_left_at',
  STORE_JUST_CHANGED: 'drovi_pos_store_just_changed',
  GOOGLE_SIGN_IN_BEGAN: 'drovi_pos_google_sign_in_began',
  ACCESS_SOURCE: 'drovi_pos_access_source',
  TRANSITION_INSTANT: 'drovipos_transition_instant',
  OWNER_SESSION: 'drovi_pos_owner_session',
  OWNER_SESSION_PREFIX: 'drovi_pos_owner_session_',
  OWNER_SESSION_ROLE: 'drovi_pos_owner_session_role',
  OWNER_SESSION_VISIT: 'drovi_pos_owner_session_visit',
  OWNER_ACTIVE_FAILOVER: 'drovi_pos_owner_active_failover',
  VENDOR_JWT: 'drovipos_vendor_jwt',
  VENDOR_TOKEN: 'drovipos_vendor_token',
  VENDOR_IS_ADMIN: 'drovipos_vendor_is_admin',
} as const

type StorageKeys = typeof DEVICE_KEYS & typeof ACCOUNT_KEYS & typeof SHOP_KEYS & typeof TAB_KEYS

export const STORAGE_KEYS: StorageKeys = Object.freeze({ ...DEVICE_KEYS, ...ACCOUNT_KEYS, ...SHOP_KEYS, ...TAB_KEYS })
