/** The cards of the articles, sized for the mouse or the finger. */
export const cardSize = {
  pointer: { width: 196, height: 212, price: 16 },
  touch: { width: 230, height: 236, price: 18 },
}

export const cardGap = 14

/** As many columns as it takes for no card to be wider than it may. */
export const cardColumns = (width: number, mostWide: number) =>
  Math.max(1, Math.ceil((width + cardGap) / (mostWide + cardGap)))
