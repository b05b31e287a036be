import { type Article, addToCart } from '../../cart/page/addToCart'
import { normalizeScanCode } from '../../catalog/normalizeScanCode'
import { host } from '../../link/page/host'
import { showAppSnack } from '../../ui/showAppSnack'

/** Adds the article that has this code or, when none has, what `otherwise` gives. */
export async function addByCode(
  text: string,
  otherwise: (code: string) => Article | Promise<Article | undefined> | undefined,
): Promise<boolean> {
  const code = normalizeScanCode(text)
  let name = ''
  const isAdded = await addToCart(async () => {
    const bundle = await host.catalogue.findProductByCode(code)
    if (!bundle) return otherwise(code)
    name = bundle.product.name
    return { bundle }
  })
  if (isAdded && name) showAppSnack(`${name} ajouté`, { seconds: 1, about: 'article' })
  return isAdded
}

export function sayUnknown(code: string): undefined {
  showAppSnack(`Produit non trouvé : ${code}`, { error: true })
}

/** What the camera's page shows for a code; nothing for one that no article has. */
export async function addCameraScanToCart(code: string): Promise<string | null> {
  let name: string | undefined
  const isAdded = await addToCart(async () => {
    const bundle = await host.catalogue.findProductByCode(code)
    name = bundle?.product.name
    return bundle && { bundle }
  })
  return name === undefined ? null : `${name} ${isAdded ? 'ajouté au panier' : ': annulé'}`
}
