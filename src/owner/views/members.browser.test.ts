/*
 * Checks the member list in a browser page: sorting, searching, the sums above it and the greeting
 * links. The links are compared by path and text and are not followed.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { click, fill, openSection, rowsOf, showDashboard, textOf } from '../../../test/support/owner_page.js'
import { normalizeMemberRecord } from '../../domain/index.js'

const LIST = 'owner-members-tbody'

beforeEach(() => page.viewport(1366, 768))

test('the chips sort the members, and a search leaves the sums as they are', () => {
  const member = (name: string, totalSpend: number) => normalizeMemberRecord({ id: name, name, totalSpend })
  showDashboard({ members: [member('Ani', 100_000), member('Budi', 200_000)] })
  expect(textOf('[data-owner-badge="member"]')).toBe('2')
  openSection('section-members-management')
  click('[data-sort-val="highest_spend"]')
  expect(rowsOf(LIST)[0]).toMatch(/^Budi #1 /)
  fill('#member-table-search', '<B>')
  // The search word is shown in lower case and as plain text; had it been taken as markup, the tag
  // would be missing from the row.
  expect(rowsOf(LIST)).toEqual(['Tidak ada member yang cocok dengan kata kunci "<b>".'])
  // The average of 100.000 and 200.000, though the search matches nobody.
  expect(textOf('#member-summary-avg')).toBe('Rp 150.000')
})

test.each([
  ['0812-345', '/62812345'],
  ['+62 812', '/62812'],
  ['7788', '/627788'],
  ['tidak ada', undefined],
])('the phone %j is greeted at %s', (phone, path) => {
  showDashboard({ members: [normalizeMemberRecord({ id: 'M', phone, points: 1200 })] })
  openSection('section-members-management')
  const links = [...document.querySelectorAll<HTMLAnchorElement>(`#${LIST} a`)]
  // A member with a number has two links, the phone itself and the chat button; one without digits
  // has neither.
  expect(links.map(({ pathname }) => pathname)).toEqual(path ? [path, path] : [])
  for (const { search } of links) expect(decodeURIComponent(search)).toContain('adalah 1200 poin.')
})
