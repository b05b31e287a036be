/** "code", "code-2", "code-3"…: the first that isn't taken, shortened before its number to stay within the length. */
export function firstFree(code: string, longest: number, isTaken: (code: string) => boolean): string {
  let candidate = code.slice(0, longest)
  for (let number = 2; isTaken(candidate); number++) {
    const ending = `-${number}`
    candidate = code.slice(0, longest - ending.length) + ending
  }
  return candidate
}
