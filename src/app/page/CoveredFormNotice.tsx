/*
 * Finds a form with unsaved input, among the covered pages or in a waiting draft, and offers a
 * button back to it.
 */
import { PenLine } from 'lucide-react'
import { useWaitingDraft } from '../../auth/page/useDraft'
import { openPage, returnTo } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { useOpenPages } from '../../ui/openPages'

/** What is being entered on a page below or was before a reload, and the way back to it. */
export function CoveredFormNotice() {
  const covered = useOpenPages().slice(0, -1)
  // The nearest one wins: with changed forms on the first and third of four pages, the third is
  // named.
  const page = covered.findLast(({ form }) => form?.isChanged)
  const draft = useWaitingDraft()
  // An open page goes before a draft. Past the check below one of them exists, so `draft!` holds
  // when there is no page.
  const form = page ?? draft
  if (!form) return null
  return (
    <div className="px-3 pt-3">
      <OvCallout
        icon={PenLine}
        tone="info"
        title={`« ${form.title} » : saisie en cours, pas encore enregistrée`}
        trailing={
          <OvButton
            label="Reprendre"
            variant="secondary"
            size="small"
            action={() => (page ? returnTo(page) : openPage(draft!.address))}
            data-testid="return-to-form"
          />
        }
      />
    </div>
  )
}
