import { type Article, addToCart } from '../../cart/page/addToCart'
import { normalizeScanCode } from '../../catalog/normalizeScanCode'
import { productWithBarcode } from '../../catalog/page/useCatalogue'
import { host } from '../../link/page/host'
import { showAppSnack } from '../../ui/showAppSnack'

/** Adds the article that has this code or, when none has, what `otherwise` gives. */
export async function addByCode(
  text: string,
  otherwise: (code: string) => Article | Promise<Article | undefined> | undefined,
): Promise<boolean> {
  const code = normalizeScanCode(text)
  return addToCart(async () => {
    const bundle = await findByCode(code)
    if (!bundle) return otherwise(code)
    const sayAdded = () => showAppSnack(`${bundle.product.name} ajouté`, { seconds: 1, about: 'article' })
    return { bundle, sayAdded }
  })
}

/** The host knows those too that aren't on sale, and finds by SKU. */
const findByCode = async (code: string) => productWithBarcode(code) ?? host.catalogue.findProductByCode(code)

export function sayUnknown(code: string): undefined {
  showAppSnack(`Produit non trouvé : ${code}`, { error: true })
}

/** What the camera's page shows for a code; nothing for one that no article has. */
export async function addCameraScanToCart(code: string): Promise<string | null> {
  let name: string | undefined
  const isAdded = await addToCart(async () => {
    const bundle = await findByCode(code)
    name = bundle?.product.name
    return bundle && { bundle }
  })
  return name === undefined ? null : `${name} ${isAdded ? 'ajouté au panier' : ': annulé'}`
}
