import { OvDialog } from './OvDialog'
import { OvSpinner } from './OvSpinner'
import { showDialog } from './showDialog'

/** Covers the page until long work has ended, so that nothing else is begun meanwhile. */
export async function runWithProgressDialog<Answer>(
  work: Promise<Answer>,
  title = 'Opération en cours...',
): Promise<Answer> {
  let end = () => {}
  showDialog(close => {
    end = close
    return <OvDialog title={title} icon={<OvSpinner size={36} />} />
  })
  return work.finally(() => end())
}
