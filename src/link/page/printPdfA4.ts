import type { PdfDocument } from '../../printing/host/PdfDocuments'
import { openOutside } from '../../ui/openOutside'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showToast } from '../../ui/showToast'
import { Refused } from '../Refused'
import { renewCookie } from './renewCookie'

const addressOf = ({ id }: PdfDocument) => `/files/documents/${id}`

/** Opens the browser's print dialog, which can save the document too. Nothing tells what the user did there. */
export async function printPdfA4(document: PdfDocument): Promise<void> {
  await renewCookie()
  if (!navigator.pdfViewerEnabled) return openForPrinting(document)
  const frame = Object.assign(window.document.createElement('iframe'), {
    src: addressOf(document),
    title: document.name,
  })
  frame.className = 'invisible fixed size-0'
  window.document.querySelector('iframe[src^="/files/documents/"]')?.remove()
  const loaded = new Promise(resolve => frame.addEventListener('load', resolve, { once: true }))
  window.document.body.append(frame)
  await loaded
  frame.contentWindow?.focus()
  lendTitle(document.name)
  frame.contentWindow?.print()
}

/** The print dialog, which opens a moment after the call, saves a document under the title of the page. */
function lendTitle(name: string): void {
  window.document.title = name
  setTimeout(() => {
    if (window.document.title === name) window.document.title = 'Korvalo'
  }, 10_000)
}

/** On a tablet the browser hands the file to the program that shows such documents, which prints it. */
async function openForPrinting(document: PdfDocument): Promise<void> {
  if (openOutside(addressOf(document))) return
  // It took longer to draw than the browser remembers a press.
  const question = { title: 'Document prêt', message: document.name, confirm: 'Ouvrir' }
  if ((await showConfirmDialog(question)) && !openOutside(addressOf(document)))
    throw new Refused('Le navigateur bloque les fenêtres : autorisez-les pour Korvalo, puis recommencez.')
}

/** Prints what the host is drawing, and says why when that can't be done. */
export async function printDrawing(drawing: Promise<PdfDocument>): Promise<void> {
  try {
    await printPdfA4(await drawing)
  } catch (error) {
    showToast('Impression impossible', { detail: (error as Error).message, tone: 'err' })
  }
}
