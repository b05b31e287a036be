/*
 * Shows the owner the one step that comes next in setting vouchers up on this till, or the limits
 * and the key once it is ready. SetupStep tests the state from the first condition to the last and
 * draws the first that isn't met; a fault, if there is one, appears below it whatever the step.
 * The buttons only call the host and show its failures. Nothing is kept here, so what is drawn
 * changes only when a new state is handed in.
 */
import clsx from 'clsx'
import { CircleAlert, ExternalLink, Info, KeyRound, RefreshCw, ShieldAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatMoney, plural } from '../../common/format'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvChip } from '../../ui/OvChip'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { openOutside } from '../../ui/openOutside'
import { showToast } from '../../ui/showToast'
import { isKeyActive } from '../MonnaieConfig'
import type { MonnaieFault, MonnaieModuleState } from '../MonnaieModuleState'
import { foreignKey } from '../MonnaiePortalError'

interface PanelProps {
  state: MonnaieModuleState
}

/** What is still to be done before vouchers work here; the limits when nothing is. */
export function MonnaieModulePanel({ state }: PanelProps) {
  return (
    <>
      <SetupStep state={state} />
      {state.error && <ErrorNotice error={state.error} />}
    </>
  )
}

/**
 * The order of the tests matters: each one takes for granted that those above it have passed, so a
 * suspended shop is never invited to create a key.
 */
function SetupStep({ state }: PanelProps) {
  const { config, secretPresent, busy, clientArea } = state
  // True as well while there is no config at all, so everything below can read config without a
  // check.
  if (!config?.enabled)
    return (
      <OvCallout
        icon={Info}
        tone="info"
        title="Activez d’abord Olvex Monnaie pour la pharmacie"
        text="Dans l’espace client, page Olvex Monnaie, acceptez les conditions. Revenez ensuite ici pour activer cette caisse."
        trailing={<ClientAreaButton address={clientArea} small />}
      />
    )
  // No button here: nothing on this till can lift a suspension.
  if (config.suspended)
    return (
      <OvCallout
        icon={ShieldAlert}
        tone="err"
        title="Pharmacie suspendue de Olvex Monnaie"
        text="La caisse ne rend ni n’accepte la monnaie Olvex. Contactez l’assistance."
      />
    )
  // Both halves are needed: with keyId 7 but no secret on the device, the till must still be
  // activated. The comparison with undefined lets a keyId of 0 count as a key.
  if (config.keyId === undefined || !secretPresent)
    return (
      <OvCallout
        icon={KeyRound}
        tone="info"
        title="Cette caisse n’a pas encore de clé"
        text="La caisse crée sa propre clé secrète, qui ne quitte jamais l’appareil sauf pour être enregistrée une fois sur le portail. Le propriétaire l’autorise ensuite dans l’espace client."
        trailing={
          <OvButton
            label="Activer sur cette caisse"
            size="small"
            busy={busy}
            action={() => host.monnaie.activate().catch(showFailure)}
            data-testid="monnaie-activate"
          />
        }
      />
    )
  // The capital letter is needed: JSX would take a lower-case name for an HTML element. A key that
  // exists but isn't active yet leads to the fingerprint that the owner has to compare.
  const Card = isKeyActive(config) ? ReadyCard : WaitingCard
  return <Card config={config} state={state} />
}

interface CardProps extends PanelProps {
  /**
   * SetupStep has already dealt with a missing config, so the cards needn't.
   */
  config: NonNullable<MonnaieModuleState['config']>
}

/**
 * Limits are read from config, while the number of operations still to be announced comes from the
 * state; at 0 the row says "rien" instead of a number.
 */
const ReadyCard = ({ config, state: { pendingCount, busy } }: CardProps) => (
  <OvSectionCard className="flex flex-col gap-3">
    <div className="flex items-center gap-3">
      <OvChip label="Prête" tone="ok" />
      <h3 className="min-w-0 display-18">{config.shopName ?? 'Pharmacie'}</h3>
    </div>
    <p className="text-secondary">
      À l’encaissement, quand il faut rendre de la monnaie en espèces, touchez « Rendre en Olvex » : le ticket porte un
      QR que le client scanne. Pour être payé en monnaie Olvex, choisissez le moyen « Olvex Monnaie ».
    </p>
    <dl className="flex flex-col gap-2">
      <MonnaieInfoRow label="Bon maximum">{formatMoney(config.voucherMax)}</MonnaieInfoRow>
      <MonnaieInfoRow label="Plafond par jour sur cette caisse">{formatMoney(config.deviceDailyMax)}</MonnaieInfoRow>
      <MonnaieInfoRow label="Reste pour la pharmacie">{formatMoney(config.exposureLeft)}</MonnaieInfoRow>
      <MonnaieInfoRow label="Empreinte de la clé" monospace>
        {config.keyFingerprint ?? '—'}
      </MonnaieInfoRow>
      <MonnaieInfoRow label="À annoncer au portail">
        {pendingCount > 0 ? `${pendingCount} opération${plural(pendingCount)}` : 'rien'}
      </MonnaieInfoRow>
    </dl>
    <div>
      <RefreshButton label="Actualiser et envoyer" variant="secondary" busy={busy} />
    </div>
  </OvSectionCard>
)

/**
 * One term and its value in the list of limits; monospace is for the fingerprint, which is
 * compared character by character.
 */
interface MonnaieInfoRowProps {
  label: string
  monospace?: boolean
  children: ReactNode
}

const MonnaieInfoRow = ({ label, monospace, children }: MonnaieInfoRowProps) => (
  <div className="flex items-baseline gap-3 body-14">
    <dt className="min-w-0 flex-1 text-muted">{label}</dt>
    <dd className={clsx('text-strong select-text', monospace ? 'font-mono' : 'font-semibold tabular-nums')}>
      {children}
    </dd>
  </div>
)

const WaitingCard = ({ config, state: { busy, clientArea } }: CardProps) => (
  <OvSectionCard className="flex flex-col gap-3">
    <h3 className="display-18">En attente d’autorisation</h3>
    <p className="text-secondary">
      Dans l’espace client (Olvex Monnaie → Caisses), autorisez la caisse qui affiche exactement cette empreinte :
    </p>
    <p
      className="font-mono text-[32px] font-bold tracking-[4px] text-strong select-text"
      data-testid="monnaie-fingerprint"
    >
      {config.keyFingerprint ?? '—'}
    </p>
    <div className="flex flex-wrap gap-2.5">
      <RefreshButton label="J’ai autorisé : actualiser" busy={busy} />
      <ClientAreaButton address={clientArea} />
    </div>
  </OvSectionCard>
)

/**
 * Takes its look from the caller. The props are spread last, so a label, variant or busy given
 * there reaches the button as it is, while icon and action stay the same for both cards.
 */
const RefreshButton = (look: { label: string; variant?: 'secondary'; busy: boolean }) => (
  <OvButton icon={RefreshCw} action={() => host.monnaie.refresh().catch(showFailure)} {...look} />
)

const ClientAreaButton = ({ address, small }: { address: string; small?: boolean }) => (
  <OvButton
    label="Ouvrir l’espace client"
    icon={ExternalLink}
    variant="secondary"
    size={small ? 'small' : 'medium'}
    action={() => openMonnaieClientArea(address)}
  />
)

/**
 * Sends the owner to the client area and arranges for the state to be fetched anew when they
 * return to this window.
 */
function openMonnaieClientArea(address: string): void {
  // An empty address counts as a failure at once, without openOutside being called. The listener
  // below is added only if the page did open.
  const isOpen = address !== '' && openOutside(address)
  if (!isOpen) return showToast('Impossible d’ouvrir le navigateur', { tone: 'err' })
  // What the owner decides there counts when they come back.
  window.addEventListener('focus', () => host.monnaie.refresh(true).catch(showFailure), { once: true })
}

/**
 * Any fault is shown as a warning with its message. Only the one of a foreign key is an error, and
 * only it offers to forget the key, since that is no remedy for the others.
 */
function ErrorNotice({ error: { message, code } }: { error: MonnaieFault }) {
  const isForeignKey = code === foreignKey
  return (
    <OvCallout
      icon={CircleAlert}
      tone={isForeignKey ? 'err' : 'warn'}
      title={message}
      trailing={
        isForeignKey && (
          <OvButton
            label="Oublier la clé de cet appareil"
            variant="secondary"
            size="small"
            action={() => forgetKey().catch(showFailure)}
          />
        )
      }
    />
  )
}

/** What the service says of the shop still holds. */
async function forgetKey(): Promise<void> {
  // The key goes first, so that the refresh already runs without it. If forgetting fails, the
  // refresh is skipped and the caller shows the failure.
  await host.monnaie.forgetKey()
  await host.monnaie.refresh(true)
}
