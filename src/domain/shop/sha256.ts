// Checks of a PIN are synchronous, and crypto.subtle is missing where the page comes over plain http.

const INITIAL_HASH = fractionsOfPrimes(8, 1 / 2)
const ROUND_CONSTANTS = fractionsOfPrimes(64, 1 / 3)

/** The SHA-256 digest of a text of one-byte characters, as 64 hexadecimal digits. */
export function sha256Pure(text: string): string {
  const hash = Uint32Array.from(INITIAL_HASH)
  const message = paddedMessage(text)
  const schedule = new Uint32Array(64)
  for (let offset = 0; offset < message.byteLength; offset += 64) {
    for (let i = 0; i < 16; i++) schedule[i] = message.getUint32(offset + i * 4)
    for (let i = 16; i < 64; i++) {
      const w15 = at(schedule, i - 15)
      const w2 = at(schedule, i - 2)
      const s0 = rotate(w15, 7) ^ rotate(w15, 18) ^ (w15 >>> 3)
      const s1 = rotate(w2, 17) ^ rotate(w2, 19) ^ (w2 >>> 10)
      schedule[i] = at(schedule, i - 16) + s0 + at(schedule, i - 7) + s1
    }
    compress(hash, schedule)
  }
  return [...hash].map((word) => word.toString(16).padStart(8, '0')).join('')
}

function compress(hash: Uint32Array, schedule: Uint32Array): void {
  let [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = hash
  for (let i = 0; i < 64; i++) {
    const s1 = rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25)
    const choice = (e & f) ^ (~e & g)
    const t1 = (h + s1 + choice + at(ROUND_CONSTANTS, i) + at(schedule, i)) | 0
    const s0 = rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22)
    const majority = (a & b) ^ (a & c) ^ (b & c)
    const t2 = (s0 + majority) | 0
    h = g
    g = f
    f = e
    e = (d + t1) | 0
    d = c
    c = b
    b = a
    a = (t1 + t2) | 0
  }
  for (const [i, word] of [a, b, c, d, e, f, g, h].entries()) hash[i] = at(hash, i) + word
}

function paddedMessage(text: string): DataView {
  const length = Math.ceil((text.length + 9) / 64) * 64
  const bytes = new Uint8Array(length)
  for (let i = 0; i < text.length; i++) bytes[i] = text.charCodeAt(i)
  bytes[text.length] = 0x80
  const view = new DataView(bytes.buffer)
  view.setUint32(length - 8, Math.floor((text.length * 8) / 2 ** 32))
  view.setUint32(length - 4, text.length * 8)
  return view
}

/** The first 32 bits of the fractional parts of the roots of the first primes. */
function fractionsOfPrimes(count: number, exponent: number): Uint32Array {
  const primes: number[] = []
  for (let n = 2; primes.length < count; n++) if (primes.every((prime) => n % prime !== 0)) primes.push(n)
  return Uint32Array.from(primes, (prime) => (prime ** exponent % 1) * 2 ** 32)
}

function rotate(word: number, bits: number): number {
  return (word >>> bits) | (word << (32 - bits))
}

function at(words: Uint32Array, index: number): number {
  return words[index] ?? 0
}
