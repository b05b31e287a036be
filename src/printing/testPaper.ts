/**
 * For tests: what a ticket looks like on paper. A picture is one line, `[384 x 24]`, as is a bar code,
 * `[4006381333931]`.
 */
export function linesOnPaper(ticket: Uint8Array): string[] {
  // Latin-1 makes one character of each byte, so a place in the text is the same place in the
  // ticket.
  const text = Buffer.from(ticket).toString('latin1')
  let paper = ''
  let picture = { width: 0, height: 0 }
  for (let place = 0; place < text.length; ) {
    const command = text.slice(place, place + 2)
    if (command === '\x1b*') {
      // The width takes two bytes, the low one first: 128 and 1 give 128 + 256 = 384.
      const width = ticket[place + 3]! + 256 * ticket[place + 4]!
      // Strips of 24 dots add up to one picture until the line spacing is reset.
      picture = { width, height: picture.height + 24 }
      place += 6 + 3 * width
    } else if (command === '\x1b2') {
      paper += `[${picture.width} x ${picture.height}]\n`
      picture = { width: 0, height: 0 }
      place += 2
    } else if (command === '\x1dk') {
      // The fourth byte holds the code's length: with 13 digits the command ends 17 bytes on.
      const end = place + 4 + ticket[place + 3]!
      paper += `[${text.slice(place + 4, end)}]\n`
      place = end
    } else if ('\x1b\x1c\x1d'.includes(command.charAt(0))) place += lengths[command] ?? 3
    else paper += text.charAt(place++)
  }
  return paper.trimEnd().split('\n')
}

/**
 * Whole lengths in bytes, for the skipped commands that don't take three.
 */
const lengths: Record<string, number> = { '\x1b$': 4, '\x1bp': 5, '\x1b@': 2, '\x1c.': 2 }
