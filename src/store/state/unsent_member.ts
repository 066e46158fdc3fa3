import { agreedFieldsOf, type MemberRecord } from '../../domain/index.js'
import { haveSameContent } from '../disk/writing/record_change.js'

/** Whether the primary may lack something of the member. */
export function isUnsentMember(member: MemberRecord): boolean {
  const { agreed, sent, updatedAt } = member
  return !agreed || sent !== undefined || !haveSameContent({ ...agreed, updatedAt }, agreedFieldsOf(member))
}
