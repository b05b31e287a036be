/*
 * Builds what stands at the top of a ticket: a decoded logo or the shop's name, with address and
 * phone. The returned function reads the settings anew at each call, and only the last decoded
 * logo is kept between calls.
 */
import type { ShopIdentity } from '../../settings/host/ShopIdentity'
import type { Bitmap } from '../Bitmap'
import type { TicketHead } from '../TicketHead'
import { decodePng } from './png'

/** Gives the head of the tickets as it stands at each of them. A logo is decoded once, until there is another. */
export function ticketHeadOf(shop: ShopIdentity, usualAddress: string): () => TicketHead {
  // Set only once decoding has worked, so a broken logo is tried and reported again at each
  // ticket.
  let decoded: { from: string; logo: Bitmap } | undefined

  function loadLogoImage(base64: string): Bitmap | undefined {
    try {
      if (decoded?.from !== base64) decoded = { from: base64, logo: readLogo(Buffer.from(base64, 'base64')) }
      return decoded.logo
    } catch (error) {
      console.error(`Erreur décodage image logo: ${error}`)
    }
  }

  return () => {
    const { enabled, base64Data, companyName, companyAddress, companyPhone } = shop.loadLogoConfig()
    const texts = { address: companyAddress ?? usualAddress, phone: companyPhone ?? undefined }
    // A blank name falls back too, as it is trimmed first; the address does so only when null or
    // undefined.
    if (!enabled || !base64Data) return { name: companyName?.trim() || 'Korvalo', ...texts }
    return { logo: loadLogoImage(base64Data), ...texts }
  }
}

function readLogo(file: Buffer): Bitmap {
  const { width, height, channels, bytes } = decodePng(file)
  // The first channel alone decides: 127 prints black, 128 stays white.
  return { width, height, isBlack: (x, y) => bytes[(y * width + x) * channels]! < 128 }
}
