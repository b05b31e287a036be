/*
 * Compares a reception with those the host knows of the same supplier, first by note number and
 * then by goods. The hook prepares the read while the form is being filled in; the function it
 * returns gives true when saving may go on.
 */
import { formatDateTime } from '../../common/format'
import { host, type Recording } from '../../link/page/host'
import { useReadAhead } from '../../link/page/useReadAhead'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { areSameGoods } from '../areSameGoods'
import type { KnownDelivery } from '../host/ReceptionCorrection'
import { lettersAndFigures } from '../lettersAndFigures'
import type { Reception } from '../Reception'

/** Asks before goods are taken in twice: with the same note, or with the invoice that came after it. */
export function useKnownDeliveries(
  { supplierId, invoiceNumber, lines }: Reception,
  recording: Recording,
  correctedId?: number,
): () => Promise<boolean> {
  const readDeliveries = useReadAhead({
    queryKey: [['purchases'], 'knownDeliveries', supplierId],
    // Without a supplier there is nothing to compare with, and the host isn't asked.
    queryFn: () => (supplierId === null ? [] : host.receptionCorrections.knownDeliveries(supplierId)),
  })
  return async () => {
    // A reception being corrected would otherwise match itself.
    const others = ((await readDeliveries()) ?? []).filter(({ id }) => id !== correctedId)
    const number = lettersAndFigures(invoiceNumber)
    // A blank number matches nothing, or all notes without one would look alike.
    const sameNote = others.find(known => number && lettersAndFigures(known.invoiceNumber) === number)
    // Equal goods raise the question only for a new reception; a correction is compared by number
    // alone.
    const same = sameNote ?? others.find(known => !correctedId && areSameGoods(lines, known.lines))
    // It may be these goods themselves, when the answer was lost.
    if (!same || (await host.recordedAnswers.find(recording.key))) return true
    return showConfirmDialog({
      title: sameNote ? 'Bon de livraison déjà enregistré' : 'Articles déjà enregistrés ?',
      message: `Ce fournisseur a déjà une réception avec ${sameNote ? 'ce numéro' : 'les mêmes quantités'} : ${named(same)}. Ce sont peut-être ces mêmes articles.`,
      confirm: 'Enregistrer quand même',
      danger: true,
    })
  }
}

const named = ({ reference, createdAt, invoiceNumber }: KnownDelivery) =>
  `${reference} du ${formatDateTime(createdAt)}${invoiceNumber ? ` (n° ${invoiceNumber})` : ''}`
