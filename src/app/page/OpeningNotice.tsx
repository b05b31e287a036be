import { OvSpinner } from '../../ui/OvSpinner'
import { FullPageMessage } from './FullPageMessage'

/** As a rule the first page is here before this shows. After an update a large shop's data take a while. */
export function OpeningNotice() {
  return (
    <div className="h-full transition-opacity delay-1000 starting:opacity-0">
      <FullPageMessage
        title="Ouverture des données de la pharmacie…"
        text="Après une mise à jour, cela peut prendre une minute. N'éteignez pas la caisse."
        action={<OvSpinner size={24} />}
      />
    </div>
  )
}
