import { createHash, createHmac, randomInt, timingSafeEqual } from 'node:crypto'

/** Without I, L, O and U, which are misread. */
const alphabet = '0123456789ABCDEFGHJKMNPQRSTVWXYZ'

export const randomVoucherCode = () => Array.from({ length: 10 }, () => alphabet[randomInt(alphabet.length)]).join('')

/** A voucher (V1) or a request for payment (P1) that the service can tell from a forged one. */
export function signVoucherToken(
  tag: 'V1' | 'P1',
  key: Buffer,
  keyId: number,
  code: string,
  amount: number,
  time: number,
): string {
  const fields = [tag, keyId, code, amount, time]
  const signature = macOf(key, fields).subarray(0, 16).toString('base64url')
  return [...fields, signature].join('.')
}

/** What the service shows a customer who has paid: it proves the payment without a network. */
export function offlineConfirmationCode(
  label: string,
  key: Buffer,
  keyId: number,
  code: string,
  amount: number,
): string {
  const number = macOf(key, [label, keyId, code, amount]).readUInt32BE()
  return String(number % 1_000_000).padStart(6, '0')
}

const macOf = (key: Buffer, fields: (string | number)[]) => createHmac('sha256', key).update(fields.join('|')).digest()

export function matchesCode(typed: string, expected: string): boolean {
  const digits = typed.replace(/\D/g, '')
  return digits.length === expected.length && timingSafeEqual(Buffer.from(digits), Buffer.from(expected))
}

/** By which the owner recognises this till in the client area. */
export function deviceKeyFingerprint(label: string, secret: string): string {
  const digits = createHash('sha256')
    .update(label + secret)
    .digest('hex')
    .slice(0, 8)
    .toUpperCase()
  return `${digits.slice(0, 4)}-${digits.slice(4)}`
}
