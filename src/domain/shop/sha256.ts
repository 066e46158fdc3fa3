import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex } from '@noble/hashes/utils.js'

// Checks of a PIN are synchronous, and crypto.subtle is missing where the page comes over plain http.

/** The SHA-256 digest as 64 hexadecimal digits. A character is one byte, not UTF-8: stored digests were made so. */
export function sha256Pure(text: string): string {
  return bytesToHex(sha256(Uint8Array.from({ length: text.length }, (_, index) => text.charCodeAt(index))))
}
