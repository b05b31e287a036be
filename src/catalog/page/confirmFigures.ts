import { showConfirmDialog } from '../../ui/showConfirmDialog'

/** Asks before figures that look mistyped are recorded; each says what it is beside the usual one. */
export const confirmFigures = async (unusual: string[]): Promise<boolean> =>
  unusual.length === 0 ||
  showConfirmDialog({
    title: 'Une erreur de frappe ?',
    message: unusual.join('\n'),
    confirm: 'Enregistrer quand même',
    danger: true,
  })
