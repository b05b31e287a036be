/*
 * Picks an icon for a category by looking for known words in its name. The rows are tried from top
 * to bottom and the first match wins, so their order matters.
 */
import {
  Apple,
  Baby,
  Beef,
  Carrot,
  Coffee,
  Croissant,
  CupSoda,
  Fish,
  Home,
  IceCream,
  type LucideIcon,
  Milk,
  Package,
  Pencil,
  Plug,
  Shirt,
  Smartphone,
  Sparkles,
  SprayCan,
  UtensilsCrossed,
  Wheat,
  Wine,
} from 'lucide-react'

/** The first whose words occur in the name counts. */
const icons: [LucideIcon, string[]][] = [
  [CupSoda, ['boisson', 'jus', 'soda', 'drink', 'eau']],
  [Wine, ['bière', 'biere', 'vin', 'alcool', 'liqueur']],
  [Coffee, ['café', 'cafe', 'thé', 'the ']],
  [Croissant, ['pain', 'boulang', 'pâtiss', 'patiss', 'viennois']],
  [Milk, ['lait', 'frais', 'yaourt', 'fromage', 'crèmerie', 'cremerie']],
  [Apple, ['fruit']],
  [Carrot, ['légume', 'legume']],
  [Beef, ['viande', 'boucherie', 'poulet']],
  [Fish, ['poisson', 'mer']],
  [Wheat, ['épicerie', 'epicerie', 'aliment', 'riz', 'céréale', 'cereale']],
  [Sparkles, ['hygiène', 'hygiene', 'beauté', 'beaute', 'cosmét', 'cosmet']],
  [Home, ['maison', 'déco', 'deco', 'quincaill']],
  [SprayCan, ['entretien', 'ménage', 'menage', 'nettoy']],
  [UtensilsCrossed, ['plat', 'repas', 'menu', 'cuisine', 'grill']],
  [IceCream, ['dessert', 'glace', 'gâteau', 'gateau']],
  [Smartphone, ['téléphone', 'telephone', 'phone', 'mobile']],
  [Plug, ['électro', 'electro', 'informat', 'accessoire']],
  [Shirt, ['vêtement', 'vetement', 'mode', 'habit', 'chaussure']],
  [Baby, ['bébé', 'bebe', 'enfant', 'jouet']],
  [Pencil, ['papeterie', 'fourniture', 'livre']],
]

/** The icon of a category, guessed from its name. */
export function guessCategoryStyle(name: string | null | undefined): LucideIcon {
  // The words are in lower case, so the name must be too. Accents aren't removed, which is why the
  // list has pairs such as "bière" and "biere".
  const text = name?.toLowerCase() ?? ''
  // Parts of words count as well: "boulang" finds "Boulangerie". "Jus de fruits" gets CupSoda,
  // since "jus" stands in a row above "fruit". A missing name or one without a match gets Package.
  return icons.find(([, words]) => words.some(word => text.includes(word)))?.[0] ?? Package
}
