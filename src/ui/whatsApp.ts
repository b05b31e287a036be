import { openOutside } from './openOutside'

const clickToChat = 'https://wa.me/'
const countryCode = '225'

/** Opens the chat with the text ready to be sent; without a phone, WhatsApp asks for the contact. */
export function whatsAppLink(phone: string | null, text: string): string {
  return `${clickToChat}${phone ?? ''}?text=${encodeURIComponent(text)}`
}

/** The digits of the number with its country code; null when it is incomplete. A local number gets ours. */
export function normaliseWhatsAppPhone(text: string): string | null {
  const digits = text.replace(/\D/g, '')
  if (text.trim().startsWith('+')) return digits.length >= 8 ? digits : null
  if (digits.startsWith('00')) return digits.length >= 10 ? digits.slice(2) : null
  if (digits.startsWith(countryCode) && digits.length >= 11) return digits
  return digits.length >= 8 && digits.length <= 10 ? countryCode + digits : null
}

/** True when it opened. */
export const openWhatsApp = (phone: string | null, text: string) => openOutside(whatsAppLink(phone, text))
