/*
 * Hashes a text's UTF-8 bytes with SHA-256, giving 64 lowercase hex digits.
 */
import { createHash } from 'node:crypto'

export function sha256Hex(text: string): string {
  return createHash('sha256').update(text, 'utf8').digest('hex')
}
