import { showDialog } from '../../ui/showDialog'
import { showToast } from '../../ui/showToast'
import { MissingNoteDialog, type MissingNoteDialogProps } from './MissingNoteDialog'

/** Notes an article that the shop lacks: one of the catalogue when it is given, for the customer of the cart if any. */
export async function showMissingNoteDialog(known: Omit<MissingNoteDialogProps, 'close'> = {}): Promise<void> {
  const isInCatalogue = await showDialog<boolean>(close => <MissingNoteDialog {...known} close={close} />)
  if (isInCatalogue === undefined) return
  const detail = isInCatalogue
    ? 'Il sera proposé à la prochaine commande.'
    : 'Pour le commander, créez sa fiche, puis choisissez-la dans « Manquants ».'
  showToast('Manquant noté', { detail, tone: 'ok' })
}
