/*
 * Lists the members with their spending and points, and offers a greeting by WhatsApp. Search word
 * and sort order live in page fields, which the table reads anew at each draw. The sums are
 * redrawn along with the table but come from all members.
 */
import {
  digitsOf,
  type MemberRecord,
  type SafeHtml,
  safeHtml,
  sanitizeLinkUrl,
  whatsAppLink,
} from '../../domain/index.js'
import { linkButton } from '../../markup/controls.js'
import { readText, writeFields, writeText } from '../../shell/page_elements.js'
import { formatAngka, formatRupiah } from '../data/formats.js'
import { dashboardData } from '../data/state.js'
import { calculateMemberSummary, filterAndSortMembers } from '../figures/members.js'
import { cardRow, dotted } from '../ui/card_table.js'
import { markChosen } from '../ui/controls.js'
import { writeCountBadge } from '../ui/count_badges.js'
import { renderLongList } from '../ui/long_list.js'
import { readSearch } from '../ui/search.js'

const SORT = 'member-table-sort'
const NO_MEMBERS = 'Belum ada member terdaftar. Member yang didaftarkan di kasir akan muncul di sini secara realtime.'

export function renderOwnerMembersTable(): void {
  const query = readSearch('member-table-search')
  const sort = readText(SORT)
  // Redrawn here too, so that one call brings both the sums and the cards up to date with the
  // data.
  renderMemberSummary()
  // An empty list has two meanings, and the text tells them apart: no match for the search word,
  // or no members at all.
  renderLongList('owner-members-tbody', {
    items: filterAndSortMembers(dashboardData.members, query, sort),
    draw: memberRow,
    noun: 'member',
    empty: query ? `Tidak ada member yang cocok dengan kata kunci "${query}".` : NO_MEMBERS,
    choices: [query, sort],
  })
}

export function chooseMemberSort(sort: string): void {
  // The table reads the order from this field, so it must be written before the redraw.
  writeFields({ [SORT]: sort })
  markChosen('sort-val', sort)
  renderOwnerMembersTable()
}

/** Of all members, whatever is searched for. */
export function renderMemberSummary(): void {
  const { totalCount, totalPoints, totalSpend, avgSpend } = calculateMemberSummary(dashboardData.members)
  writeText('member-summary-total', `${formatAngka(totalCount)} Member`)
  writeText('member-summary-points', `${formatAngka(totalPoints)} Poin`)
  writeText('member-summary-spend', formatRupiah(totalSpend))
  writeText('member-summary-avg', formatRupiah(avgSpend))
  writeText('members-badge-count', `${totalCount} Terdaftar`)
  writeCountBadge('member', totalCount)
}

/**
 * The number on the card is the member's place in the list as now sorted and searched, so it
 * changes with them.
 */
function memberRow(member: MemberRecord, index: number): SafeHtml {
  const { id, name, phone, address = '', points, totalSpend, registeredAt, createdAt } = member
  // Empty for a phone without digits; the card then shows a dash in place of both links.
  const link = greetingLink(member)
  const phoneLink = safeHtml`<a href="${sanitizeLinkUrl(link)}" target="_blank" rel="noopener noreferrer" title="Chat via WhatsApp">${phone}</a>`
  // Without a registration date the day is cut from createdAt, as '2026-01-02T08:00' gives
  // '2026-01-02'; if that is empty too, a dash is shown.
  const registered = registeredAt || createdAt.split('T', 1)[0] || '-'
  return cardRow({
    title: name || '-',
    lines: [dotted(`#${index + 1}`, id || '-', link ? phoneLink : '-')],
    figure: formatRupiah(totalSpend),
    figureNote: `${formatAngka(points)} Poin`,
    details: [safeHtml`Alamat: <span title="${address}">${address || '-'}</span>&nbsp;· ${dotted(registered)}`],
    action: link
      ? linkButton('Chat WA', link, { icon: 'message', title: 'Kirim Pesan WhatsApp', newWindow: true })
      : safeHtml`<small>-</small>`,
  })
}

/** Every number counts as Indonesian here, also one that begins with neither 0 nor 8. Empty without a digit. */
function greetingLink({ name, phone, points }: MemberRecord): string {
  const digits = digitsOf(phone)
  // The points go in without a thousands separator, so 1200 reads '1200 poin' here but is
  // formatted on the card.
  const greeting = `Halo Bp/Ibu ${name || 'Pelanggan'}, terima kasih telah menjadi member setia toko kami. Saldo poin Anda saat ini adalah ${points} poin.`
  // Takes off one leading 0 or 62, or nothing, and puts 62 in front: 0812345 becomes 62812345,
  // 62812 stays as it is and 7788 becomes 627788.
  return digits && whatsAppLink(digits.replace(/^(0|62)?/, '62'), greeting)
}
