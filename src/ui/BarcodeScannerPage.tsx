/*
 * Fills the window with the camera picture and acts on the barcodes read in it. The video element
 * starts both the camera and `useReadings`, which filters each reading through `BarcodeReadings`
 * and passes one code at a time to `onCode`. The answers come back as a short list of tiles,
 * newest first. Without `onCode`, the first code goes straight to `close` instead.
 */
import { ArrowLeft, Check, CircleCheck, CircleHelp, Flashlight, SwitchCamera } from 'lucide-react'
import { useEffect, useId, useState } from 'react'
import { BarcodeReadings } from './BarcodeReadings'
import { Icon } from './Icon'
import { Modal } from './Modal'
import { OvButton } from './OvButton'
import { OvIconButton } from './OvIconButton'
import { readBarcodes } from './readBarcodes'
import { useCamera } from './useCamera'

/** Does the caller's work for a code and answers what it found; nothing when the code is unknown. */
export type CodeHandler = (code: string) => Promise<string | null | undefined>

interface Props {
  title: string
  /** Takes code after code until the user leaves. Without it the page closes with the first one. */
  onCode?: CodeHandler
  close: (code?: string) => void
}

export function BarcodeScannerPage({ title, onCode, close }: Props) {
  const titleId = useId()
  // Held in state rather than in a ref: the element is null on the first render, and setting it
  // renders again, so that the hooks below receive it.
  const [video, setVideo] = useState<HTMLVideoElement | null>(null)
  const camera = useCamera(video)
  const { results, failure } = useReadings(video, onCode, close)
  // A camera fault goes before a reading failure; either one hides the picture and takes the place
  // of the frame.
  const fault = camera.fault ?? failure
  // Calls `close` without a code, which is how the caller tells leaving from a code that was read.
  const leave = () => close()

  return (
    <Modal
      titleId={titleId}
      onClose={leave}
      persistent
      place="flex flex-col"
      data-theme="dark"
      data-testid="barcode-scanner"
      className="flex min-h-0 flex-1 flex-col bg-black text-white"
    >
      <header className="flex shrink-0 items-center gap-2 px-3 pt-[max(8px,env(safe-area-inset-top))] pb-2">
        <OvIconButton icon={ArrowLeft} label="Retour" action={leave} />
        <h2 id={titleId} className="display-19 min-w-0 flex-1 truncate">
          {title}
        </h2>
        <OvIconButton icon={Flashlight} label="Lampe" aria-pressed={camera.torch} action={camera.switchTorch} />
        <OvIconButton icon={SwitchCamera} label="Changer de caméra" action={camera.turn} />
      </header>
      <div className="relative grid min-h-0 flex-1 place-items-center overflow-hidden">
        <video ref={setVideo} autoPlay muted playsInline hidden={!!fault} className="absolute size-full object-cover" />
        {fault ? (
          <p className="body-15 relative max-w-100 px-6 text-center">{fault}</p>
        ) : (
          <div className="relative h-40 w-70 rounded-[20px] border-3 border-white shadow-[0_0_0_100vmax_#00000080]" />
        )}
        <div className="absolute inset-x-4 bottom-6 flex flex-col items-center gap-1.5" aria-live="polite">
          {!fault && results.length === 0 && <p className="body-15">Placez le code-barres dans le cadre</p>}
          {results.map(({ key, ...result }) => (
            <ResultTile key={key} {...result} />
          ))}
          {onCode && <OvButton label="Terminé" icon={Check} size="large" expand className="mt-1" action={leave} />}
        </div>
      </div>
    </Modal>
  )
}

interface Result {
  text: string
  found: boolean
}

function ResultTile({ text, found }: Result) {
  return (
    <div
      className="body-14 flex w-full items-center gap-2 rounded-[12px] px-3 py-1.5 font-semibold"
      style={{ background: `color-mix(in srgb, var(--tone-${found ? 'ok' : 'err'}-solid) 92%, transparent)` }}
    >
      <Icon icon={found ? CircleCheck : CircleHelp} />
      <span className="min-w-0 truncate">{text}</span>
    </div>
  )
}

const mostResults = 5

/** Handles the codes one at a time: what is read meanwhile is passed over. */
function useReadings(video: HTMLVideoElement | null, onCode: CodeHandler | undefined, close: Props['close']) {
  const [results, setResults] = useState<(Result & { key: number })[]>([])
  const [failure, setFailure] = useState<string>()

  // A new `onCode` or `close` starts the reading over with an empty filter, so a code still before
  // the camera is handled again and an answer still awaited is dropped. Both should therefore stay
  // the same from render to render.
  useEffect(() => {
    if (!video) return
    const readings = new BarcodeReadings()
    // Plain variables, not state: the reading callback must see a change at once, without waiting
    // for a render.
    let isBusy = false
    let isShown = true

    async function handle(code: string) {
      isBusy = true
      navigator.vibrate?.(mediumImpact)
      // `isBusy` stays true here, so no later reading can call `close` a second time.
      if (!onCode) return close(code)
      const result = await resultOf(onCode, code)
      // The page may have closed during the wait; its answer must then neither vibrate nor reach
      // the state.
      if (!isShown) return
      isBusy = false
      if (!result.found) navigator.vibrate?.(secondImpact)
      // The key is one above the newest, so it stays unique after the oldest is cut off: with keys
      // 6 to 2 in the list, the next is 7 and 2 drops out.
      setResults(results => [{ ...result, key: (results[0]?.key ?? 0) + 1 }, ...results].slice(0, mostResults))
    }

    const stopReading = readBarcodes(video, reading => {
      if ('failure' in reading) return setFailure(`Lecture impossible : ${reading.failure}`)
      setFailure(undefined)
      // While busy, the filter is not asked either, so it does not remember the code: one still
      // before the camera afterwards counts as new.
      const code = isBusy ? undefined : readings.accept(reading.codes, performance.now())
      if (code) handle(code)
    })
    return () => {
      isShown = false
      stopReading()
    }
  }, [video, onCode, close])

  return { results, failure }
}

/**
 * Turns a rejection into a red result, so that `handle` still gets to clear `isBusy`. An empty
 * text counts as unknown, like null.
 */
async function resultOf(onCode: CodeHandler, code: string): Promise<Result> {
  try {
    const text = await onCode(code)
    return text ? { text, found: true } : { text: `Code inconnu : ${code}`, found: false }
  } catch (error) {
    return { text: `Erreur : ${(error as Error).message}`, found: false }
  }
}

/**
 * In milliseconds. In a pattern, vibration and pause alternate: `secondImpact` is 20 on, 80 off,
 * 60 on.
 */
const mediumImpact = 20
/** It cuts the first short when the answer is quick, and so repeats it before the harder one. */
const secondImpact = [mediumImpact, 80, 60]
