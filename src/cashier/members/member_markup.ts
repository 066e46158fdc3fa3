/*
 * Renders members in two shapes, cards for the search results and table rows for the full list,
 * with a message in place of either when there is nobody to show. Both shapes share one selection
 * button, whose data carries the member's id.
 */
import {
  formatRupiah,
  groupThousands,
  joinSafeHtml,
  type MemberRecord,
  type SafeHtml,
  safeHtml,
} from '../../domain/index.js'
import { type ButtonOptions, button } from '../../markup/controls.js'
import { emptyState, item } from '../../markup/records.js'

export function memberCards(members: readonly MemberRecord[], query: string): SafeHtml {
  if (members.length > 0) return joinSafeHtml(members.map(memberCard))
  const reason = query ? `Tidak ada pelanggan dengan nomor atau nama "${query}".` : 'Belum ada member yang terdaftar.'
  return emptyState('Member tidak ditemukan', reason, { icon: 'user' })
}

export function memberRows(members: readonly MemberRecord[]): SafeHtml {
  if (members.length > 0) return joinSafeHtml(members.map(memberRow))
  // The span matches the five cells of `memberRow`; a column added there must be counted here too.
  return safeHtml`<tr><td colspan="5">Belum ada member terdaftar.</td></tr>`
}

function memberCard({ id, name, phone, points }: MemberRecord): SafeHtml {
  // Destructuring a string takes its first whole character: " joko" gives "J". A blank name has
  // none, and the default "M" steps in.
  const [initial = 'M'] = name.trim().toUpperCase()
  return item({
    picture: safeHtml`<b>${initial}</b>`,
    title: safeHtml`<span title="${name}">${name}</span>`,
    lines: [`${phone} · ${groupThousands(points)} poin`],
    actions: selectButton(id),
  })
}

function memberRow({ id, name, phone, points, totalSpend }: MemberRecord): SafeHtml {
  return safeHtml`<tr>
    <td><div class="item-text"><strong>${name}</strong><small>ID: ${id}</small></div></td>
    <td>${phone}</td>
    <td data-figure>${groupThousands(points)} poin</td>
    <td data-figure>${formatRupiah(totalSpend)}</td>
    <td>${selectButton(id, { title: 'Gunakan untuk kasir aktif' })}</td>
  </tr>`
}

/**
 * `options` is spread last, so a caller can override the click name or the data as well as add a
 * title.
 */
function selectButton(id: string, options: ButtonOptions = {}): SafeHtml {
  return button('Pilih member', { click: 'select-member-for-cart', data: { 'member-id': id }, ...options })
}
