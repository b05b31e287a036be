import type { OvHue } from '../ui/tokens'

/** The colours that a category can be given, as they are stored; each is drawn in its hue. */
export const categoryPalette: { hue: OvHue; color: string; label: string }[] = [
  { hue: 'orange', color: '#f97316', label: 'Orange' },
  { hue: 'amber', color: '#f59e0b', label: 'Ambre' },
  { hue: 'lime', color: '#84cc16', label: 'Citron vert' },
  { hue: 'emerald', color: '#10b981', label: 'Émeraude' },
  { hue: 'teal', color: '#14b8a6', label: 'Sarcelle' },
  { hue: 'cyan', color: '#06b6d4', label: 'Cyan' },
  { hue: 'sky', color: '#0ea5e9', label: 'Bleu ciel' },
  { hue: 'indigo', color: '#6366f1', label: 'Indigo' },
  { hue: 'violet', color: '#8b5cf6', label: 'Violet' },
  { hue: 'fuchsia', color: '#d946ef', label: 'Fuchsia' },
  { hue: 'rose', color: '#ec4899', label: 'Rose' },
  { hue: 'slate', color: '#64748b', label: 'Ardoise' },
]

/** Offered earlier: categories that have one of them keep a swatch to choose. */
export const earlierColors = ['#3b82f6', '#ef4444']

export const newCategoryColor = '#6366f1'
