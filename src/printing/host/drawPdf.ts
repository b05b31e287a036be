import { createRequire } from 'node:module'
import pdfmake from 'pdfmake'
import type { TDocumentDefinitions } from 'pdfmake/interfaces'
import { printableText } from '../printableText'

const locate = createRequire(import.meta.url).resolve
const fonts = {
  normal: locate('@expo-google-fonts/inter/400Regular/Inter_400Regular.ttf'),
  bold: locate('@expo-google-fonts/inter/600SemiBold/Inter_600SemiBold.ttf'),
}

pdfmake.setFonts({ Inter: fonts })
// What a document shows comes with it: nothing that a user typed may open a file or an address.
pdfmake.setLocalAccessPolicy(path => Object.values(fonts).includes(path))
pdfmake.setUrlAccessPolicy(() => false)

/** Black text of 12 points, unless the document says otherwise. */
export function drawPdf(document: TDocumentDefinitions): Promise<Uint8Array> {
  const defaultStyle = { font: 'Inter', fontSize: 12, lineHeight: 1, ...document.defaultStyle }
  return pdfmake.createPdf({ ...document, content: printable(document.content), defaultStyle }).getBuffer()
}

const holders = ['text', 'stack', 'columns', 'table', 'body']

/** Each text of it as the font can show it. */
function printable<Part>(part: Part): Part
function printable(part: unknown): unknown {
  if (typeof part === 'string') return printableText(part)
  if (!part || typeof part !== 'object') return part
  const parts = part as Record<string, unknown>
  for (const key of Array.isArray(part) ? Object.keys(part) : holders) {
    if (key in part) parts[key] = printable(parts[key])
  }
  return part
}
