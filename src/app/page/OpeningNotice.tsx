import { isStorageBlocked } from '../../link/page/pageStorage'
import { OvSpinner } from '../../ui/OvSpinner'
import { FullPageMessage } from './FullPageMessage'
import { ReloadButton } from './ReloadButton'

/** As a rule the first page is here before this shows. After an update a large shop's data take a while. */
export function OpeningNotice() {
  if (isStorageBlocked) {
    return (
      <FullPageMessage
        title="Korvalo n'a pas pu s'ouvrir"
        text="Ce navigateur bloque les cookies : autorisez-les pour cette adresse, puis réessayez."
        action={<ReloadButton />}
      />
    )
  }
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
