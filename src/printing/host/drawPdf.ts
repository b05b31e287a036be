import { createRequire } from 'node:module'
import pdfmake from 'pdfmake'
import type { TDocumentDefinitions } from 'pdfmake/interfaces'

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
  return pdfmake.createPdf({ ...document, defaultStyle }).getBuffer()
}
