import { Trash2 } from 'lucide-react'
import { type Question, showConfirmDialog } from './showConfirmDialog'

/** Asks before something leaves the shop. */
export const confirmRemoval = (question: Omit<Question, 'confirm'> & { confirm?: string }) =>
  showConfirmDialog({ confirm: 'Supprimer', confirmIcon: Trash2, danger: true, ...question })
