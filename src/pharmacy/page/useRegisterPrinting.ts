import { printDrawing } from '../../link/page/printPdfA4'
import { useWork } from '../../link/page/useWork'
import type { PdfDocument } from '../../printing/host/PdfDocuments'

/** Draws a register, which may take a while, and opens the print dialog; pressed again meanwhile, once. */
export function useRegisterPrinting(draw: () => Promise<PdfDocument>) {
  const { busy, run } = useWork()
  return { busy, print: () => run(() => printDrawing(draw())) }
}
