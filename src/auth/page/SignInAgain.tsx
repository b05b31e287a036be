/*
 * Puts a dialog over the current page while the auth state is marked forgotten, and signs the same
 * user in again by PIN or by password. Which of the two is asked for depends on the host's list of
 * users who have a PIN. Neither form closes the dialog itself: a successful login replaces the
 * whole auth state, `isForgotten` goes with it, and the outer component then renders nothing.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { host } from '../../link/page/host'
import { Form } from '../../ui/Form'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvButton } from '../../ui/OvButton'
import { OvDialog } from '../../ui/OvDialog'
import { mayLeaveForms } from '../../ui/useUnsavedChanges'
import type { UserProfile } from '../host/userProfile'
import { ErrorBox } from './ErrorBox'
import { PasswordField } from './PasswordField'
import { PinEntry } from './PinEntry'
import { leave, loginWithPassword, loginWithPin, useAuth } from './useAuth'
import { usePinEntry } from './usePinEntry'

/** Lies over the page while the host has forgotten who is signed in here: what is being entered goes on after it. */
export function SignInAgain() {
  const user = useAuth(auth => (auth.isForgotten ? auth.user : undefined))
  // The key gives another user a fresh dialog, so nothing typed for the previous one is carried
  // over.
  return user && <SignInAgainDialog key={user.id} user={user} />
}

function SignInAgainDialog({ user }: { user: UserProfile }) {
  const { data: withPin } = useQuery({
    queryKey: [['users', 'rights'], 'pin-login'],
    queryFn: () => host.auth.listPinLoginUsers(),
    refetchOnMount: 'always',
  })
  // Until the list has arrived, a PIN is assumed. If user 3 then isn't found in a list of 1 and 2,
  // the password form takes its place.
  const hasPin = withPin?.some(({ id }) => id === user.id) ?? true
  return (
    <OvDialog
      title={user.name}
      icon={<OvAvatar name={user.name} size={52} selected />}
      width={350}
      actions={<OvButton label="Changer d’utilisateur" variant="ghost" action={changeUser} />}
      data-testid="sign-in-again"
    >
      <div className="flex flex-col gap-3">
        <p className="text-center body-13 text-balance">
          Entrez votre {hasPin ? 'PIN' : 'mot de passe'} pour continuer&nbsp;: ce que vous avez saisi est encore là.
        </p>
        {hasPin ? <Pin userId={user.id} /> : <Password email={user.email} />}
      </div>
    </OvDialog>
  )
}

async function changeUser(): Promise<void> {
  // Only this page's state is cleared, without the calls that `logout` makes, and not before the
  // open forms have agreed to be left.
  if (await mayLeaveForms()) leave()
}

function Pin({ userId }: { userId: number }) {
  // `loginWithPin` answers only true or false. The reason of a refusal is read from the store
  // after the await, because it is set during that very call.
  const pin = usePinEntry(async typed => ((await loginWithPin(userId, typed)) ? undefined : useAuth.getState().error))
  return <PinEntry pin={pin} />
}

/** For accounts without a PIN. */
function Password({ email }: { email: string }) {
  const { isLoading, error } = useAuth()
  const [password, setPassword] = useState('')
  const [isShown, show] = useState(false)
  // Both the form and its button come through here, so an empty password or a login already
  // running is stopped for either.
  const submit = () => !isLoading && password && loginWithPassword(email, password)
  return (
    <Form submit={submit}>
      <PasswordField
        label="Mot de passe"
        value={password}
        onChange={setPassword}
        isShown={isShown}
        onShow={show}
        enterKeyHint="done"
        autoFocus
      />
      {error && <ErrorBox text={error} />}
      <OvButton label="Continuer" expand busy={isLoading} action={submit} />
    </Form>
  )
}
