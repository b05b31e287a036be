import { printPdfA4 } from '../../link/page/printPdfA4'
import { useSubmission } from '../../link/page/useSubmission'
import type { PdfDocument } from '../../printing/host/PdfDocuments'
import { showToast } from '../../ui/showToast'

/** Draws a register, which may take a while, and opens the print dialog; pressed again meanwhile, once. */
export function useRegisterPrinting(draw: () => Promise<PdfDocument>) {
  const { busy, submit } = useSubmission()
  const print = () =>
    submit(async () => {
      try {
        await printPdfA4(await draw())
      } catch (error) {
        showToast('Impression impossible', { detail: (error as Error).message, tone: 'err' })
      }
    })
  return { busy, print }
}
