import { normalizeDateKey } from '../../../domain/index.js'
import { readText } from '../../../shell/page_elements.js'
import { matching, readSearch } from '../../ui/search.js'

/* Goods receipts and repacks each have a search and a range of days of their own; the page's period passes them by. */

export type DocumentSearch = readonly [text: string, from: string, to: string]

export function readDocumentSearch(list: 'lpb' | 'repack'): DocumentSearch {
  return [readSearch(`${list}-history-search`), readText(`${list}-filter-from`), readText(`${list}-filter-to`)]
}

/** Both days count, and a document without a date passes either. */
export function findDocuments<Item extends { date: string; createdAt: string }>(
  documents: readonly Item[],
  [text, from, to]: DocumentSearch,
  wordsOf: (item: Item) => string[],
): Item[] {
  return matching(documents, text, (item) => [wordsOf(item).join(' ')]).filter(({ date, createdAt }) => {
    const day = normalizeDateKey(date || createdAt)
    return day === '' || (day >= from && (to === '' || day <= to))
  })
}
