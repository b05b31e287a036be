/** The middle time of several runs, in milliseconds; a run may answer its own time. */
export async function median(runs: number, work: () => unknown): Promise<number> {
  const times: number[] = []
  for (let run = 0; run < runs; run++) {
    const start = performance.now()
    const own = await work()
    times.push(typeof own === 'number' ? own : performance.now() - start)
  }
  return middle(times)
}

export const middle = (times: number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]!
