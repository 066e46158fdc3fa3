/*
 * Times how fast two dialogs of the cash drawer open over a long history. The records are made and
 * normalized once, outside the browser, then handed to the page, where they stand in for the
 * till's own while the dialogs are timed.
 */
import { normalizeCashDropRecord, normalizeKlerkRecord } from '../../../src/domain/index.js'
import { inPage } from '../../journeys/support/till.js'
import { type Aim, measure } from '../measure.js'

const AT_ONCE: Aim = { under: 100 }

/**
 * Steps of 36,000,000 ms put the records 10 hours apart, newest first, so 3,000 of them reach back
 * over three years.
 */
const history = Array.from({ length: 3000 }, (_, index) => {
  const createdAt = new Date(Date.UTC(2026, 0, 1) - index * 36_000_000).toISOString()
  return { id: `OLD-${index}`, createdAt, timestamp: createdAt, klerkId: `KLR-${index}`, amount: 50_000 }
})

const records = {
  klerkHistory: history.map((each) => normalizeKlerkRecord(each)),
  cashDrops: history.map((each) => normalizeCashDropRecord(each)),
}

export const longHistories = measure(
  { 'the closing opens after 3,000 others': AT_ONCE, 'the cash drops open after 3,000 others': AT_ONCE },
  ({ till }) =>
    inPage(
      till,
      async ({ pos, openVelModal, closeVelModal }, longAgo) => {
        // The lists are swapped, not changed, so these references are enough to restore them for
        // the next measure.
        const { klerkHistory, cashDrops } = pos
        Object.assign(pos, longAgo)
        const closing = await timeWork(() => openVelModal('vel-modal-klerk'))
        closeVelModal('vel-modal-klerk')
        const drops = await timeWork(() => openVelModal('vel-modal-cashdrop'))
        closeVelModal('vel-modal-cashdrop')
        Object.assign(pos, { klerkHistory, cashDrops })
        return {
          'the closing opens after 3,000 others': closing.painted,
          'the cash drops open after 3,000 others': drops.painted,
        }
      },
      records,
    ),
)
