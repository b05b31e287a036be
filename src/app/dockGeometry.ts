/** How much the dock's items grow under a pointer at this distance from the left edge of the row. */
export function dockItemScale(index: number, pointerX: number | undefined, iconSize: number, magnification: number) {
  if (pointerX === undefined) return 1
  const slot = iconSize + 4
  const distance = Math.abs(pointerX - (index + 0.5) * slot) / iconSize
  return distance > 2.2 ? 1 : 1 + (magnification - 1) * Math.exp(-(distance ** 2))
}

export const dockItemLift = (scale: number, iconSize: number) => (scale - 1) * iconSize * 0.6

/** What the dock takes at the foot of the window, its grown items included. */
export const dockHeight = (iconSize: number, magnification: number) =>
  iconSize * (1 + Math.min(Math.max(magnification - 1, 0), 2)) + 43
