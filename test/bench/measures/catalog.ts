/*
 * Times a large product import through the app's own handlers: a CSV file is built in the page,
 * previewed and then written. Afterwards the product list is put back and saved, and the till goes
 * online again.
 */
import { inPage } from '../../journeys/support/till.js'
import { measure } from '../measure.js'

/** The rows are taken out again, and never sent: the other measures share this shop and its backend. */
export const productImport = measure(
  {
    'a file of 5,000 rows is previewed': { under: 500 },
    'an import of 5,000 rows is written': { under: 2000 },
    'an import of 5,000 rows holds the page': { under: 50 },
  },
  async ({ till }) => {
    // Has to last until the imported rows are gone: online, a sync could send them in between.
    await till.context().setOffline(true)
    const figures = await inPage(till, async (app) => {
      const { pos } = app
      app.executeOpenImportModal()
      const known = new Set(pos.products.map(({ id }) => id))
      const rows = Array.from({ length: 5000 }, (_, row) => `77${row},"Impor ${row}",Rak,Pcs,"Rp 3.500","Rp 5.000"`)
      // A file field takes its files as a FileList, which a script gets from a DataTransfer.
      const chosen = new DataTransfer()
      chosen.items.add(new File([['Barcode,Nama,Kategori,Satuan,HPP,Harga', ...rows].join('\n')], 'barang.csv'))
      const field = Object.assign(document.createElement('input'), { type: 'file' })
      field.files = chosen.files
      const change = new Event('change')
      // Dispatching gives the event its target, the field with the file, before the handler is
      // called with it.
      field.dispatchEvent(change)

      const preview = await timeWork(() => app.handleProductFileUpload(change))
      const { took, held } = await timeWork(app.executeLocalImport)
      // With 500 products known, 5,500 must be there now; otherwise the times would describe a
      // failed import.
      if (pos.products.length !== known.size + rows.length) throw new Error('The rows were not imported.')

      pos.products = pos.products.filter(({ id }) => known.has(id))
      await pos.saveProducts()
      return { preview: preview.painted, took, held }
    })
    await till.context().setOffline(false)
    return {
      'a file of 5,000 rows is previewed': figures.preview,
      'an import of 5,000 rows is written': figures.took,
      'an import of 5,000 rows holds the page': figures.held,
    }
  },
)
