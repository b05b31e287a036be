import { useCart } from '../../cart/page/useCart'

/** How much of a product the sale holds, all its lines together. */
export const useInCart = (productId: number) =>
  useCart(({ items }) => items.reduce((sum, line) => (line.productId === productId ? sum + line.quantity : sum), 0))
