/** Said wherever the built-in catalogue is offered. */
export const INVENTED_BRANDS =
  'Merek dan barcode di katalog bawaan adalah contoh rekaan. Untuk barang yang Anda jual, impor daftar dari pemasok Anda.'
