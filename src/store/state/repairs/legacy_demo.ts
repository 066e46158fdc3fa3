import { isRealStoreId, LEGACY_DEMO_STORE_NAMES } from '../../../domain/index.js'
import type { ListField, ListRecord } from '../../disk/collections.js'

type DemoTests = { readonly [Field in ListField]?: (record: ListRecord<Field>) => boolean }

/** The members of an earlier demo shop, which no list shows. */
export const DEMO_MBR_IDS: ReadonlySet<string> = new Set([
  'MBR-001',
  'MBR-002',
  'MBR-003',
  'MBR-004',
  'MBR-005',
  'MBR-006',
  'MBR-001-TEST',
  'MBR-005-2075',
])

/** What the first versions filled an empty device with. It isn't shown again. */
export const demoTests: DemoTests = {
  products: ({ id, storeId, description = '' }) =>
    LEGACY_DEMO_STORE_NAMES.some((name) => description.toUpperCase().includes(name)) ||
    // A real store may number its goods like this.
    (!isRealStoreId(storeId) && /^([PB]\d+|DMO-\d{1,3})$/.test(id)),
  members: ({ id }) => DEMO_MBR_IDS.has(id),
  employees: isDemoEmployee,
  attendance: isDemoEmployee,
}

function isDemoEmployee({ nik, name }: { nik: string; name: string }): boolean {
  return /^100[1-3]$/.test(nik) && name.includes('(DEMO)')
}
