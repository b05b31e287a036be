/*
 * Collects name, email, password and PIN, the last two typed twice, and turns them into the
 * owner's own access. The fields are not checked on this page: completeOwnerSetup takes the whole
 * form and returns the faults, which go back to the fields by name. useSubmission wraps that call
 * and supplies the busy state and the error for a failure that belongs to no single field. A shop
 * already in use also gets a way past the set-up.
 */
import { Check, LogIn, Mail, User } from 'lucide-react'
import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { host } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { Form } from '../../ui/Form'
import { OvButton } from '../../ui/OvButton'
import { OvTextField } from '../../ui/OvTextField'
import { showFault } from '../../ui/showFault'
import { useForm } from '../../ui/useForm'
import type { OwnerSetupForm } from '../host/OwnerSetupService'
import { ErrorBox } from './ErrorBox'
import { PasswordField } from './PasswordField'
import { PinField } from './PinField'
import { SignInPage } from './SignInPage'
import { completeOwnerSetup } from './useAuth'

/**
 * The keys are the names passed to field() below and those that the faults refer to, so the three
 * must change together. The object is shared between mounts and must not be modified.
 */
const emptyForm: OwnerSetupForm = { name: '', email: '', password: '', passwordAgain: '', pin: '', pinAgain: '' }

/** The owner takes over the account that a new till comes with. */
export function OwnerSetupScreen({ isShopInUse }: { isShopInUse: boolean }) {
  const { form, field, setFaults } = useForm(emptyForm)
  // One flag serves both password fields. Only the first is given onShow, so its eye button
  // reveals or hides the two together, which makes them easy to compare.
  const [arePasswordsShown, showPasswords] = useState(false)
  const { busy, error, submit } = useSubmission()
  const fields = useRef<HTMLDivElement>(null)

  // Shared by the form's own submission and the button, so both go through the same submit
  // wrapper.
  const complete = () =>
    submit(async () => {
      const faults = await completeOwnerSetup(form)
      // The faults must be in the page before showFault looks through the fields, and they are set
      // after an await, where React would otherwise put the rendering off.
      flushSync(() => setFaults(faults))
      showFault(fields.current)
    })

  // The button that skips the set-up has no action while the form is being submitted, so the two
  // can't be started against each other. It appears only when isShopInUse is set; a new shop has
  // no existing account to go back to.
  return (
    <SignInPage
      width={480}
      heading={
        <>
          <h1 className="display-28">Bienvenue dans Korvalo</h1>
          <p className="body-14 leading-[1.45] text-muted">Créez un accès sur cet appareil seulement.</p>
        </>
      }
      below={
        <>
          <p className="mt-4 body-13 text-secondary">
            Vous ajouterez ensuite votre équipe dans Réglages → Utilisateurs, chacun avec son propre code PIN.
          </p>
          {isShopInUse && (
            <OvButton
              label="J'utilise déjà Korvalo sur cet ordinateur : me connecter"
              variant="ghost"
              icon={LogIn}
              className="mt-3"
              action={busy ? undefined : () => host.ownerSetup.skipOwnerSetup()}
              data-testid="owner-setup-skip"
            />
          )}
        </>
      }
    >
      <div ref={fields}>
        <Form submit={complete}>
          <OvTextField label="Votre nom" icon={User} autoCapitalize="words" maxLength={100} {...field('name')} />
          <OvTextField
            label="E-mail"
            icon={Mail}
            inputMode="email"
            autoCapitalize="none"
            maxLength={150}
            {...field('email')}
          />
          <PasswordField
            label="Mot de passe"
            help="8 caractères minimum"
            isShown={arePasswordsShown}
            onShow={showPasswords}
            {...field('password')}
          />
          <PasswordField label="Confirmer le mot de passe" isShown={arePasswordsShown} {...field('passwordAgain')} />
          <hr className="border-card" />
          <PinField
            label="Code PIN (6 chiffres)"
            help="Pour vous connecter en un geste à la caisse"
            {...field('pin')}
          />
          <PinField label="Confirmer le code PIN" enterKeyHint="done" {...field('pinAgain')} />
        </Form>
      </div>
      {error && <ErrorBox text={error} />}
      <OvButton label="Créer mon accès" size="large" icon={Check} expand busy={busy} action={complete} />
    </SignInPage>
  )
}
