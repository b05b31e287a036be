/** Lays texts out in lines of a fixed number of characters. */
export class ColumnLayout {
  constructor(readonly width: number) {}

  /** Breaks between words, and within those that are longer than a line. Blank lines disappear, but a blank text is one. */
  wrap(text: string): string[] {
    const lines = text.split('\n').flatMap(paragraph => this.wrapParagraph(paragraph))
    return lines.length > 0 ? lines : ['']
  }

  private wrapParagraph(paragraph: string): string[] {
    const lines: string[] = []
    let line = ''
    for (const word of paragraph.split(/\s+/).filter(Boolean)) {
      if (line && line.length + 1 + word.length <= this.width) {
        line += ` ${word}`
        continue
      }
      if (line) lines.push(line)
      line = word
      for (; line.length > this.width; line = line.slice(this.width)) lines.push(line.slice(0, this.width))
    }
    return line ? [...lines, line] : lines
  }

  /** The right text stands flush right, beside the last line of the left one where there is room. */
  twoColumns(leftText: string, rightText: string): string[] {
    const [left, right] = [leftText.trim(), rightText.trim()]
    if (!right) return this.wrap(left)
    const isRoomAfter = (text: string) => text.length + 1 + right.length <= this.width
    const lines = left && !isRoomAfter(left) ? this.wrap(left) : [left].filter(Boolean)
    if (right.length >= this.width) return [...lines, right]
    const beside = isRoomAfter(lines.at(-1) ?? '') ? (lines.pop() ?? '') : ''
    return [...lines, beside.padEnd(this.width - right.length) + right]
  }
}
