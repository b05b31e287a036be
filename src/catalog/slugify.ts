/*
 * Turns names into slugs of plain lowercase letters, digits and hyphens, with a fallback word.
 */
import { foldSearchText } from '../common/foldSearchText'

export const longestSlug = 100

/** "Épicerie fine" gives "epicerie-fine". */
export function slugify(text: string): string {
  const slug = foldSearchText(text)
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
  return (slug || 'categorie').slice(0, longestSlug)
}
