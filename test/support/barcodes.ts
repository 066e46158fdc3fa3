/* Barcodes as rows of modules: '1' is a bar, '0' a space. */

const ODD = '0001101 0011001 0010011 0111101 0100011 0110001 0101111 0111011 0110111 0001011'.split(' ')

/** The bars of a digit in one of the three sets of the EAN family. */
function digitBars(digit: string, set: string): string {
  const odd = ODD[Number(digit)] ?? ''
  const right = [...odd].map((bar) => (bar === '1' ? '0' : '1'))
  return set === 'L' ? odd : (set === 'R' ? right : right.reverse()).join('')
}

function half(digits: string, sets: string): string {
  return [...digits].map((digit, index) => digitBars(digit, sets.charAt(index) || 'R')).join('')
}

export const ean = (left: string, sets: string, right: string) => `101${half(left, sets)}01010${half(right, '')}101`
export const upcE = (digits: string, sets: string) => `101${half(digits, sets)}010101`

export const EAN_13 = '8992761111113'
export const EAN_13_BARS = ean('992761', 'LGLGGL', '111113')
