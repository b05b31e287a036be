/** The same ids with this one more or, if it was among them, less. */
export function toggled(ids: Set<number>, id: number): Set<number> {
  const next = new Set(ids)
  if (!next.delete(id)) next.add(id)
  return next
}
