import { OvAvatar } from '../../ui/OvAvatar'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { PinEntry } from './PinEntry'
import { leave, loginWithPin, useAuth } from './useAuth'
import { usePinEntry } from './usePinEntry'

/** Lies over the page while the host has forgotten who is signed in here: what is being entered goes on after it. */
export function SignInAgain() {
  const user = useAuth(auth => (auth.isForgotten ? auth.user : undefined))
  return user && <SignInAgainDialog key={user.id} id={user.id} name={user.name} />
}

function SignInAgainDialog({ id, name }: { id: number; name: string }) {
  const pin = usePinEntry(async typed => ((await loginWithPin(id, typed)) ? undefined : useAuth.getState().error))
  return (
    <OvDialog
      title={name}
      icon={<OvAvatar name={name} size={52} selected />}
      width={350}
      actions={<OvButton label="Changer d’utilisateur" variant="ghost" action={leave} />}
      data-testid="sign-in-again"
    >
      <div className="flex flex-col gap-3 text-center">
        <p className="body-13 text-balance">Entrez votre PIN pour continuer : ce que vous avez saisi est encore là.</p>
        <PinEntry pin={pin} />
      </div>
    </OvDialog>
  )
}
