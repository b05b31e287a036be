/** Does one thing after the other, in the order in which they were asked for, whatever becomes of those before. */
export class Queue {
  private last: Promise<unknown> = Promise.resolve()

  run<T>(operation: () => Promise<T>): Promise<T> {
    const result = this.last.then(operation)
    this.last = result.catch(() => undefined)
    return result
  }
}

/** One for each name. */
export class Queues {
  private readonly queues = new Map<string, Queue>()

  of(name: string): Queue {
    const queue = this.queues.get(name) ?? new Queue()
    this.queues.set(name, queue)
    return queue
  }

  /** Once everything that was asked for has ended. */
  async ended(): Promise<void> {
    await Promise.all([...this.queues.values()].map(queue => queue.run(async () => undefined)))
  }
}
