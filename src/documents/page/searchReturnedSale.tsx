/*
 * Asks for the reference of a sale, typed or scanned, and opens the page that records its return.
 * The dialog only answers with a reference; going to the page is left to the function that opened
 * it.
 */
import { ReceiptText, Search } from 'lucide-react'
import { useRef, useState } from 'react'
import { FormDialog } from '../../ui/FormDialog'
import { go } from '../../ui/navigation'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextField } from '../../ui/OvTextField'
import { showDialog } from '../../ui/showDialog'
import { useHandScanner } from '../../ui/useHandScanner'

/** Whoever has mistyped the reference goes on from there: what a manager has approved still holds. */
export async function searchReturnedSale(typed = ''): Promise<void> {
  const reference = await showDialog<string>(close => <ReturnSaleSearchDialog typed={typed} close={close} />)
  // Cancelling gives no reference, so the user stays where they are. Encoding keeps a slash or
  // question mark in the reference from changing the route.
  if (reference) go(`/returns/new/${encodeURIComponent(reference)}`)
}

function ReturnSaleSearchDialog({ typed, close }: { typed: string; close: (reference?: string) => void }) {
  // Starts from what was typed before, so a mistyped reference can be corrected instead of entered
  // again.
  const [reference, setReference] = useState(typed)
  const place = useRef<HTMLParagraphElement>(null)
  // The scanner gets close itself as its handler, so a scanned reference answers the dialog
  // without passing through the field or the confirm button.
  useHandScanner(place, close)
  return (
    <FormDialog
      title="Rechercher une vente"
      icon={<OvIconBadge icon={Search} hue="officine" size={32} />}
      width={400}
      confirm="Rechercher"
      confirmIcon={Search}
      submit={() => reference && close(reference)}
      close={() => close()}
      data-testid="return-search"
    >
      <p ref={place}>Entrez la référence de la vente à retourner :</p>
      <OvTextField
        aria-label="Référence de la vente"
        hint="Ex: TKT2412290001"
        icon={ReceiptText}
        autoCapitalize="characters"
        value={reference}
        onChange={setReference}
        autoFocus
        data-testid="return-reference"
      />
    </FormDialog>
  )
}
