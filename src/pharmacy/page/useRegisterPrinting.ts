import { printDrawing } from '../../link/page/printPdfA4'
import { useSubmission } from '../../link/page/useSubmission'
import type { PdfDocument } from '../../printing/host/PdfDocuments'

/** Draws a register, which may take a while, and opens the print dialog; pressed again meanwhile, once. */
export function useRegisterPrinting(draw: () => Promise<PdfDocument>) {
  const { busy, submit } = useSubmission()
  return { busy, print: () => submit(() => printDrawing(draw())) }
}
