import { writeMirrorSoon } from '../disk/page_lists.js'
import { pos } from './pos.js'

/** A save appends, and the newest member is looked for at the top. The order is kept by the mirror alone. */
export function moveMemberToFront(id: string): void {
  const place = pos.members.findLastIndex((member) => member.id === id)
  if (place <= 0) return
  pos.members.unshift(...pos.members.splice(place, 1))
  writeMirrorSoon('members', pos.members)
}
