/*
 * Times two views of the reports, and a backup on its whole way: written, merged over its own
 * shop, restored over an emptied one, and its history unpacked. The backup's steps depend on their
 * order, because the file caught in the first one is held in memory and feeds the later restores.
 */
import { TEST_STORE } from '../../../backend/testing/test_client.js'
import { restoredDocumentsNote } from '../../../src/sync/push/restored_documents.js'
import { inPage } from '../../journeys/support/till.js'
import { measure } from '../measure.js'

export const reports = measure(
  { "today's report opens": { under: 50 }, 'the reports tab shows 30 days': { under: 200 } },
  ({ till }) =>
    inPage(till, async ({ initVelReportModal, closeModal, switchTab }) => {
      const today = await timeWork(initVelReportModal)
      closeModal('vel-modal-report')
      const tab = await timeWork(() => switchTab('tab-reports'))
      // Leaves the reports again, so that the next run has a change of tab to time.
      switchTab('tab-pos')
      return { "today's report opens": today.painted, 'the reports tab shows 30 days': tab.painted }
    }),
)

/** The shop is emptied and restored, so the other measures find it as it was. */
export const backup = measure(
  {
    'a backup is written': { under: 5000 },
    'a backup is restored over its own shop': { under: 5000 },
    'a backup is restored on an empty device': { under: 5000 },
    'its history is unpacked, while the till can sell': {},
  },
  async ({ till }) => {
    // Holds for the whole browser context: while the shop is emptied and refilled, no request of
    // its tabs gets out to the backend.
    await till.context().setOffline(true)
    const figures = await inPage(till, async ({ downloadDatabaseBackup, applySmartRestore, posDB }) => {
      const { createObjectURL } = URL
      let file = new Blob()
      URL.createObjectURL = (content) => {
        if (content instanceof Blob) file = content
        return createObjectURL(new Blob())
      }
      const written = await timeWork(downloadDatabaseBackup)
      URL.createObjectURL = createObjectURL
      // The default is read at each call, so it is the file caught above. Reading and parsing the
      // JSON are part of the measured time.
      const restore = async (mode: string, backup = file) =>
        (await applySmartRestore(JSON.parse(await backup.text()), mode)) || { error: 'The restore was refused.' }

      const merged = await timeWork(() => restore('smart'))
      // A full restore of a backup without products empties the shop for the next step; its time
      // isn't used.
      await timeWork(() => restore('full', new Blob(['{"settings":{},"products":[]}'])))
      let restoredAt = 0
      const whole = await timeWork(() => restore('full').finally(() => (restoredAt = performance.now())))
      // The movements are unpacked last.
      const hasBundle = () =>
        new Promise((answer) => {
          // IndexedDB sorts arrays after all other kinds of key, so this range finds only records
          // whose key is an array. No such key gives undefined, which ends the loop below.
          const search = posDB.db?.transaction('mutations').objectStore('mutations').getKey(IDBKeyRange.lowerBound([]))
          search?.addEventListener('success', () => answer(search.result))
        })
      while (await hasBundle()) await new Promise((resume) => setTimeout(resume, 100))
      return {
        'a backup is written': written.took,
        'a backup is restored over its own shop': merged.took,
        'a backup is restored on an empty device': whole.took,
        'its history is unpacked, while the till can sell': performance.now() - restoredAt,
      }
    })
    // The bench's backend only pretends to have the history. Asked what it lacks, it would get all of it.
    await inPage(till, ({ posDB }, key) => posDB.delete('settings', key), restoredDocumentsNote(TEST_STORE.id).key)
    // The connection comes back only after the note is deleted, so no sync can act on the note
    // first.
    await till.context().setOffline(false)
    return figures
  },
)
