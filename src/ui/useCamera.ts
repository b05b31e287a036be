/*
 * Ties a camera stream to an effect that runs anew for another video element or facing side. Each
 * run waits until the stream before it is stopped, opens its own, reads what the track can do and
 * then shows it. Turning only changes `facing`; cleanup and the next run do the rest. Failures end
 * as French text in `fault`.
 */
import { useEffect, useRef, useState } from 'react'

type Facing = 'environment' | 'user'

interface OpenCamera {
  track: MediaStreamTrack
  canTurn: boolean
  hasTorch: boolean
}

/** Shows the camera in the video element while the component is there; then the camera stops. */
export function useCamera(video: HTMLVideoElement | null) {
  const [facing, setFacing] = useState<Facing>('environment')
  const [camera, setCamera] = useState<OpenCamera>()
  const [torch, setTorch] = useState(false)
  const [fault, setFault] = useState<string>()
  // Settles when the previous run's stream has been stopped; resolved at first, so that the first
  // opening has nothing to wait for.
  const lastClosing = useRef(Promise.resolve())

  useEffect(() => {
    if (!video) return
    let isWanted = true
    // Many tablets can't have both cameras open.
    const opening = lastClosing.current.then(() => openCamera(facing))
    const show = async (stream: MediaStream) => {
      const opened = await describeCamera(stream, () => setFault(unavailable("elle s'est arrêtée")))
      // Cleanup may have run during the wait: a late stream must not replace that of the next run.
      if (!isWanted) return
      video.srcObject = stream
      setFault(undefined)
      setCamera(opened)
    }
    opening.then(show).catch(error => isWanted && setFault(faultText(error)))

    return () => {
      isWanted = false
      setCamera(undefined)
      setTorch(false)
      // Chained to the opening, so that a stream still on its way is stopped too. A failed opening
      // counts as closed, or the next run could never open.
      lastClosing.current = opening.then(stopCamera, () => {})
    }
  }, [facing, video])

  const switchTorch = async () => {
    await camera?.track.applyConstraints({ advanced: [{ torch: !torch } as MediaTrackConstraintSet] })
    setTorch(!torch)
  }
  const turn = () => setFacing(facing === 'environment' ? 'user' : 'environment')

  return {
    fault,
    torch,
    /** Absent while there is no torch, or no other camera. */
    switchTorch: camera?.hasTorch ? switchTorch : undefined,
    turn: camera?.canTurn ? turn : undefined,
  }
}

const openCamera = (facingMode: Facing) =>
  navigator.mediaDevices.getUserMedia({ video: { facingMode, width: { ideal: 1280 }, height: { ideal: 720 } } })

function stopCamera(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

async function describeCamera(stream: MediaStream, onEnded: () => void): Promise<OpenCamera> {
  const [track] = stream.getVideoTracks() as [MediaStreamTrack]
  // Calling `stop()` fires no `ended` event, so the regular closing raises no fault.
  track.onended = onEnded
  const cameras = (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === 'videoinput')
  return {
    track,
    canTurn: track.getSettings().facingMode !== undefined && cameras.length !== 1,
    hasTorch: (track.getCapabilities() as { torch?: boolean }).torch === true,
  }
}

const unavailable = (detail: string) => `Caméra indisponible : ${detail}`

const details: Record<string, string> = {
  NotFoundError: 'aucune caméra sur cet appareil',
  NotReadableError: "une autre application l'utilise",
}

function faultText({ name, message }: Error): string {
  if (name === 'NotAllowedError')
    return 'Accès à la caméra refusé. Autorisez la caméra pour Korvalo dans les réglages du téléphone.'
  return unavailable(details[name] ?? (message || name))
}
