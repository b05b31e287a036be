import type { Content } from 'pdfmake/interfaces'
import { usualLetters } from './printerText'

/** A text as documents can show it: a sign that the font lacks would print as a box, upon its neighbours. */
export function printableText(text: string): Content {
  const shown = usualLetters(text)
    .replace(/ ?((?![©®™♥❤⚠])(\p{Emoji_Presentation}|\p{Extended_Pictographic}|\ufe0f|\u200d))+/gu, '')
    .replace(/\p{Cf}/gu, '')
  const parts = shown.split(/([^\s/-]{30,}|\S+\/\d\S*)/)
  return parts.length > 1 ? { text: parts.map((part, index) => (index % 2 === 0 ? part : unusualWord(part))) } : shown
}

/**
 * "B/16" and "80/480 mg" aren't cut at their slash. A very long word may break anywhere: it would push the columns
 * beside it off the page.
 */
const unusualWord = (text: string): Content =>
  text.length < 30 ? { text, noWrap: true } : ({ text, wordBreak: 'break-all' } as Content)
