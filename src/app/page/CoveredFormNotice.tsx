import { PenLine } from 'lucide-react'
import { returnTo } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { useOpenPages } from '../../ui/openPages'

/** Above every page that was opened over a form, and the way back to what was being entered. */
export function CoveredFormNotice() {
  const covered = useOpenPages().slice(0, -1)
  const page = covered.findLast(({ form }) => form?.isChanged)
  if (!page) return null
  return (
    <div className="px-3 pt-3">
      <OvCallout
        icon={PenLine}
        tone="info"
        title={`« ${page.title} » : saisie en cours, pas encore enregistrée`}
        trailing={
          <OvButton
            label="Reprendre"
            variant="secondary"
            size="small"
            action={() => returnTo(page)}
            data-testid="return-to-form"
          />
        }
      />
    </div>
  )
}
