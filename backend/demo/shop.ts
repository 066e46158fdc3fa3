/*
 * Holds the fixed people and identity of the demo shop, which the other demo modules share.
 */
import type { Member } from './sales.js'

export const OWNER = { nik: '1000', name: 'Siti Rahayu', role: 'OWNER', shift: 'Shift 1', pin: '135790' }
export const STORE_HEAD = { nik: '1001', name: 'Budi Santoso', role: 'KEPALA TOKO', shift: 'Shift 2', pin: '246802' }
/**
 * Closings compare a clerk with this very object, so shifts must carry it and not a copy.
 */
export const CASHIER = { nik: '1002', name: 'Rina Wulandari', role: 'KASIR', shift: 'Shift 1', pin: '357913' }

export const SHOP = {
  id: 'STR-BRKH',
  name: 'Toko Berkah Jaya',
  phone: '6281298765001',
  email: 'pemilik@berkah-jaya.example',
  pin: OWNER.pin,
  staff: [OWNER, STORE_HEAD, CASHIER],
}

/**
 * The visits add up to 20, so the first member makes about half of the members' purchases. The
 * sales depend on the order and weights here.
 */
export const MEMBERS: Member[] = [
  { id: 'MBR-081311110001', name: 'Ibu Sri Lestari', phone: '081311110001', address: 'Jl. Melati No. 3', visits: 10 },
  {
    id: 'MBR-081311110002',
    name: 'Pak Hendra Wijaya',
    phone: '081311110002',
    address: 'Perum Griya Asri B-7',
    visits: 5,
  },
  { id: 'MBR-081311110003', name: 'Warung Bu Yanti', phone: '081311110003', address: 'Pasar Legi, kios 21', visits: 3 },
  { id: 'MBR-081311110004', name: 'Agus Setiawan', phone: '081311110004', address: 'Jl. Kenanga No. 18', visits: 1 },
  { id: 'MBR-081311110005', name: 'Dewi Anggraini', phone: '081311110005', address: 'Gang Mawar RT 04', visits: 1 },
]
