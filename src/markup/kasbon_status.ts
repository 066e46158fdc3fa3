import type { KasbonBalance } from '../domain/index.js'
import type { Tone } from '../shell/page_elements.js'

/** How a debt stands, in the same words at the till and on the owner's page. */
export function kasbonStatusOf({ status, isOverdue }: KasbonBalance): { label: string; tone: Tone } {
  if (status === 'PAID') return { label: 'LUNAS', tone: 'ok' }
  if (isOverdue) return { label: 'JATUH TEMPO', tone: 'bad' }
  return { label: status === 'PARTIAL' ? 'CICIL' : 'BELUM LUNAS', tone: 'warn' }
}
