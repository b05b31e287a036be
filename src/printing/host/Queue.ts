/** Does one thing after the other, in the order in which they were asked for, whatever becomes of those before. */
export class Queue {
  private last: Promise<unknown> = Promise.resolve()

  run<T>(operation: () => Promise<T>): Promise<T> {
    const result = this.last.then(operation)
    this.last = result.catch(() => undefined)
    return result
  }
}
