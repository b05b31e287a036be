/*
 * Lets the user pick a logo from the gallery or the camera, switch its printing on or off, and
 * delete it. A picked file is checked, read in the page, then handed to the host, and the result
 * is merged into the config that LogoScreen holds, to be sent with that screen's save. Deletion
 * goes another way: it reaches the host at once, and the config changes after that has succeeded.
 * Picking and deleting share one busy flag, which disables the buttons and puts the preview into
 * its waiting state.
 */
import clsx from 'clsx'
import { Camera, Check, Image, ImageOff, Images, Info, Trash2, TriangleAlert } from 'lucide-react'
import { host } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { isRefused, Refused } from '../../link/Refused'
import { type LogoConfig, withoutLogo } from '../../settings/LogoConfig'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvCallout } from '../../ui/OvCallout'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { OvSpinner } from '../../ui/OvSpinner'
import { OvSwitch } from '../../ui/OvSwitch'
import { pickFile } from '../../ui/pickFile'
import { showAppSnack } from '../../ui/showAppSnack'
import { readLogoPicture } from './readLogoPicture'

interface LogoCardProps {
  config: LogoConfig
  /**
   * Takes a function rather than a value, so a change made after a long wait still builds on the
   * newest config.
   */
  setConfig: (change: (config: LogoConfig) => LogoConfig) => void
  /**
   * The raw text of the width field, which may be empty or no number at all; pickLogo does its own
   * parsing.
   */
  requestedWidth: string
  /** What went wrong with the last picture, other than the picture itself. */
  setFault: (fault?: string) => void
}

/**
 * In bytes: 5 * 1024 * 1024 = 5,242,880. A file of exactly this size still passes, as the check
 * uses a strict comparison.
 */
const largestFile = 5 * 1024 * 1024

export function LogoCard({ config, setConfig, requestedWidth, setFault }: LogoCardProps) {
  const { busy, run } = useWork()
  // False for null and for an empty string alike.
  const hasLogo = Boolean(config.base64Data)

  async function pickLogo(source: 'camera' | 'gallery') {
    // Spreading false adds nothing, so the gallery gets no capture hint. For the camera,
    // 'environment' asks for the one facing away from the user.
    const file = await pickFile({ accept: 'image/*', ...(source === 'camera' && { capture: 'environment' }) })
    // Nothing was chosen, so the logo stays as it is and no message appears.
    if (!file) return
    // Both size checks come before the file is read, so a bad one costs no decoding and never
    // reaches the host.
    if (file.size === 0) throw new Refused('Fichier image vide ou invalide')
    if (file.size > largestFile) throw new Refused('Image trop volumineuse (max 5 Mo)')
    const { picture, source: copy } = await readLogoPicture(file)
    // Digits with optional blanks around them count: " 250 " gives 250, while "", "12a" and "-5"
    // fall back to 300.
    const width = /^\s*\d+\s*$/.test(requestedWidth) ? Number(requestedWidth) : 300
    const logo = await host.logo.processLogoImage(picture, copy, width)
    // The order of the spreads matters: the new picture's values replace the old ones, and enabled
    // comes last, so a new logo is switched on even if the previous one was off.
    setConfig(config => ({ ...config, ...logo, enabled: true }))
    showAppSnack(`Logo traité: ${logo.width}x${logo.height}px`)
  }

  // Clears the old fault first, so the debug card never shows one from an earlier attempt.
  async function pick(source: 'camera' | 'gallery') {
    setFault(undefined)
    try {
      await pickLogo(source)
    } catch (error) {
      // A Refused error is about the picture and its message is meant for the user, so it leaves
      // no fault for the debug card. Either kind is thrown on to run.
      if (!isRefused(error)) setFault((error as Error).message)
      throw error
    }
  }

  async function deleteLogo() {
    const question = { title: 'Supprimer le logo', message: 'Voulez-vous vraiment supprimer le logo ?' }
    // Asked outside run, so the card is not shown as busy while the question is open.
    if (!(await confirmRemoval(question))) return
    await run(async () => {
      try {
        await host.logo.deleteLogo()
      } catch (error) {
        // The failure ends here and the config is left alone, so the logo stays on screen when the
        // host could not delete it.
        return showAppSnack(`Erreur suppression: ${(error as Error).message}`, { error: true })
      }
      setConfig(withoutLogo)
      showAppSnack('Logo supprimé')
    })
  }

  return (
    <OvSectionCard className="flex flex-col gap-3.5">
      <OvSectionHeading icon={Image} hue="slate" title="Logo de l'entreprise" />
      <LogoSwitch
        isOn={config.enabled && hasLogo}
        hasLogo={hasLogo}
        setLogoEnabled={enabled => setConfig(config => ({ ...config, enabled }))}
      />
      <LogoPreview base64Data={config.base64Data} isProcessing={busy} />
      <div className="flex gap-3">
        <OvButton
          label="Galerie"
          icon={Images}
          variant="secondary"
          className="flex-1"
          action={busy ? undefined : () => run(() => pick('gallery'))}
        />
        <OvButton
          label="Caméra"
          icon={Camera}
          variant="secondary"
          className="flex-1"
          action={busy ? undefined : () => run(() => pick('camera'))}
        />
        {hasLogo && (
          <OvIconButton
            icon={Trash2}
            label="Supprimer le logo"
            color="var(--error-text)"
            action={busy ? undefined : deleteLogo}
          />
        )}
      </div>
      {hasLogo && <OvCallout icon={Info} tone="info" title={`Dimensions: ${config.width} x ${config.height} pixels`} />}
    </OvSectionCard>
  )
}

interface LogoSwitchProps {
  /**
   * Already combined with hasLogo by the card: a config that is enabled but has no picture counts
   * as off.
   */
  isOn: boolean
  hasLogo: boolean
  setLogoEnabled: (enabled: boolean) => void
}

function LogoSwitch({ isOn, hasLogo, setLogoEnabled }: LogoSwitchProps) {
  const title = hasLogo ? 'Imprimer le logo sur les tickets' : 'Aucun logo configuré'
  const printed = isOn ? 'Le logo sera imprimé' : 'Le logo ne sera pas imprimé'
  return (
    <div className={clsx('flex items-center gap-3 rounded-[14px] p-3', isOn ? 'bg-ok-tint' : 'bg-fill')}>
      <OvIconBadge
        icon={hasLogo ? (isOn ? Check : ImageOff) : TriangleAlert}
        hue="slate"
        tone={hasLogo ? (isOn ? 'ok' : 'neutral') : 'warn'}
        size={32}
      />
      <div className="min-w-0 flex-1">
        <div className="body-14 font-semibold text-strong">{title}</div>
        <div className="body-12.5 text-secondary">{hasLogo ? printed : 'Sélectionnez un logo ci-dessous'}</div>
      </div>
      <OvSwitch
        aria-label={title}
        checked={isOn}
        onChange={enabled => {
          // Without a logo the change is not passed on. The switch is driven by isOn, so it stays
          // off and the message says what to do first.
          if (hasLogo) setLogoEnabled(enabled)
          else showAppSnack("Veuillez d'abord sélectionner un logo", { error: true })
        }}
      />
    </div>
  )
}

/** On white, as the paper is. */
function LogoPreview({ base64Data, isProcessing }: { base64Data: string | null; isProcessing: boolean }) {
  // Work in progress wins over the picture, so an old logo is hidden while a new one is processed
  // or while it is being deleted.
  return (
    <div className="flex h-37.5 flex-col items-center justify-center gap-2 rounded-[14px] border border-card bg-white text-(--hue-slate-solid)">
      {isProcessing ? (
        <>
          <OvSpinner size={24} />
          Traitement en cours...
        </>
      ) : base64Data ? (
        <img
          src={`data:image/png;base64,${base64Data}`}
          alt="Logo imprimé"
          className="max-h-full max-w-full object-contain p-2 [image-rendering:pixelated]"
        />
      ) : (
        <>
          <Icon icon={Image} size={28} />
          <span className="font-semibold">Aucun logo configuré</span>
          <span className="body-12.5">Cliquez sur "Galerie" ou "Caméra"</span>
        </>
      )}
    </div>
  )
}
