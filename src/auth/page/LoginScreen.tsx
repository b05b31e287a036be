/*
 * Decides between setting up the owner's account and the ordinary sign-in, then runs the sign-in
 * by email and password. The form's text and faults live in useForm, while the busy flag and the
 * reason for a refusal come from the useAuth store. Submitting first checks the fields on the
 * page, and loginWithPassword is called only when they show no fault. A refusal by the host's side
 * appears below the fields, apart from the faults of single fields.
 */
import { useQuery } from '@tanstack/react-query'
import { Key, LogIn, Mail } from 'lucide-react'
import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { host } from '../../link/page/host'
import { Form } from '../../ui/Form'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvLoading } from '../../ui/OvLoading'
import { OvTextField } from '../../ui/OvTextField'
import { showFault } from '../../ui/showFault'
import { useForm } from '../../ui/useForm'
import { ErrorBox } from './ErrorBox'
import { OwnerSetupScreen } from './OwnerSetupScreen'
import { PasswordField } from './PasswordField'
import { SignInPage } from './SignInPage'
import { loginWithPassword, useAuth } from './useAuth'

/** On a till that nobody has taken over yet, the owner makes the first account their own instead. */
export function LoginScreen() {
  const ownerSetup = useQuery({ queryKey: [['users'], 'owner-setup'], queryFn: () => host.ownerSetup.state() })
  // Waiting here keeps the login form from flashing up before the set-up replaces it. If the query
  // fails there is no data, and the login form is shown.
  if (ownerSetup.isPending) return <OvLoading />
  return ownerSetup.data?.isNeeded ? <OwnerSetupScreen isShopInUse={ownerSetup.data.isShopInUse} /> : <LoginForm />
}

function LoginForm() {
  const { form, field, setFaults } = useForm({ email: '', password: '' })
  const [isPasswordShown, showPassword] = useState(false)
  const [error, setError] = useState<string>()
  // The selector makes the form render again for isLoading alone, not for other changes in the
  // store.
  const busy = useAuth(auth => auth.isLoading)
  const fields = useRef<HTMLDivElement>(null)

  async function submit() {
    const { email, password } = form
    // showFault is given only the element, so the new faults must already be in the page when it
    // runs. Without flushSync React would render them later, and it would find those of the
    // previous attempt.
    flushSync(() => {
      setFaults(loginFaults(form))
      setError(undefined)
    })
    // Both Enter in the form and the button lead here, so a second submission during a running
    // sign-in has to stop at busy.
    if (busy || showFault(fields.current)) return
    // The email loses surrounding spaces, the password goes as typed. After the await the values
    // of this render are old, so the error is read from the store itself.
    if (!(await loginWithPassword(email.trim(), password))) setError(useAuth.getState().error)
  }

  return (
    <SignInPage
      width={440}
      heading={
        <>
          <h1 className="display-30">Korvalo</h1>
          <p className="body-15 text-muted">Connectez-vous à votre compte</p>
        </>
      }
    >
      <div ref={fields}>
        <Form submit={submit}>
          <OvTextField
            label="Email"
            hint="nom@pharmacie.com"
            icon={Mail}
            inputMode="email"
            autoCapitalize="none"
            enterKeyHint="next"
            {...field('email')}
          />
          <PasswordField
            label="Mot de passe"
            hint="••••••••"
            enterKeyHint="done"
            isShown={isPasswordShown}
            onShow={showPassword}
            {...field('password')}
          />
        </Form>
      </div>
      {error && <ErrorBox text={error} />}
      <div className="flex flex-col gap-3">
        <OvButton label="Se connecter" size="large" icon={LogIn} expand busy={busy} action={submit} />
        <OvButton label="Connexion rapide (PIN)" variant="ghost" icon={Key} expand action={() => go('/pin-login')} />
      </div>
    </SignInPage>
  )
}

/**
 * Undefined means no fault. An empty email asks for one, "abc" is invalid for want of an @, and
 * "a@b" passes: this is a check for slips, not of the full address syntax.
 */
function loginFaults({ email, password }: { email: string; password: string }) {
  return {
    email: !email ? 'Veuillez entrer votre email' : email.includes('@') ? undefined : 'Email invalide',
    password: password ? undefined : 'Veuillez entrer votre mot de passe',
  }
}
