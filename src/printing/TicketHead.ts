import type { Bitmap } from './Bitmap'
import type { ReceiptWriter } from './ReceiptWriter'

/** Who the shop is, at the head of its tickets. */
export interface TicketHead {
  /** Stands in place of a logo. */
  name?: string
  logo?: Bitmap
  address: string
  phone?: string
}

export function writeTicketHead(writer: ReceiptWriter, { name, logo, address }: TicketHead): void {
  if (name !== undefined) writer.writeLine(name.toUpperCase(), { bold: true, align: 'center', width: 2 })
  if (logo) writer.writeImage(logo)
  if (address) writer.writeLine(address, { align: 'center', font: 'B' })
}
