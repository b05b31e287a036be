/** Lets the user choose a file; nothing when they leave without one. */
export function pickFile(kind: Partial<Pick<HTMLInputElement, 'accept' | 'capture'>> = {}): Promise<File | undefined> {
  const input = Object.assign(document.createElement('input'), { type: 'file', hidden: true, ...kind })
  document.body.append(input)
  return new Promise(resolve => {
    const answer = () => {
      input.remove()
      resolve(input.files?.[0])
    }
    input.onchange = answer
    input.oncancel = answer
    input.click()
  })
}
