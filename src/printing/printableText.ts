import type { Content } from 'pdfmake/interfaces'
import { breakable, layOutWords } from '../common/pdfPieces'
import { usualSigns } from './printerText'

/** A text as documents can show it: a sign that the font lacks would print as a box, upon its neighbours. */
export function printableText(text: string): Content {
  const shown = usualSigns(text).replace(
    / ?((?![©®™♥❤⚠])(\p{Emoji_Presentation}|\p{Extended_Pictographic}|\ufe0f))+/gu,
    '',
  )
  const parts = layOutWords(shown, /([^\s/-]{30,}|\S+\/\d\S*)/, unusualWord)
  return parts.length > 1 ? { text: parts } : shown
}

/** "B/16" and "80/480 mg" aren't cut at their slash. */
const unusualWord = (text: string): Content => (text.length < 30 ? { text, noWrap: true } : breakable(text))
