import { groupThousands, joinSafeHtml, type MemberRecord, type SafeHtml, safeHtml } from '../../domain/index.js'
import { button, iconButton } from '../../markup/controls.js'
import { badge, emptyState, item } from '../../markup/records.js'
import { getMemberTier } from './member_rules.js'

export function memberList(members: readonly MemberRecord[], attachedId: string | undefined): SafeHtml {
  if (members.length > 0) return joinSafeHtml(members.map((member) => memberItem(member, member.id === attachedId)))
  return emptyState('Tidak ada data member yang cocok', 'Gunakan tombol "+ Baru" untuk mendaftarkan pelanggan.', {
    icon: 'user',
  })
}

function memberItem({ id, name, phone, points }: MemberRecord, isAttached: boolean): SafeHtml {
  const [initial = 'M'] = name.trim().toUpperCase()
  const tier = getMemberTier(points)
  const data = { 'member-id': id }
  return item({
    data: { attached: isAttached || undefined },
    picture: safeHtml`<b>${initial}</b>`,
    title: safeHtml`<span title="${name}">${name}</span>
      <span class="badge" data-metal="${tier.color}">${tier.name}</span> ${isAttached ? badge('Aktif', { tone: 'ok' }) : ''}`,
    lines: [`${phone} · ${groupThousands(points)} poin`],
    actions: joinSafeHtml([
      button(isAttached ? 'Terpasang' : 'Pilih', {
        tone: isAttached ? 'primary' : 'plain',
        title: 'Pasang member ke transaksi belanja',
        click: 'select-vel-member-to-cart',
        data,
      }),
      iconButton('edit', `Edit ${name}`, { title: 'Edit Data Member', click: 'open-vel-member-form', data }),
      iconButton('delete', `Hapus ${name}`, { title: 'Hapus Member', click: 'delete-vel-member', data }),
    ]),
  })
}
