/*
 * Brings a chosen photo into the product form, with the typed changes stored for as long as the
 * choice lasts.
 */
import { useState } from 'react'
import { isRefused } from '../../link/Refused'
import { showAppSnack } from '../../ui/showAppSnack'
import { importProductPhoto, type PhotoSource } from './importProductPhoto'
import type { useProductForm } from './useProductForm'

const unexpectedFault =
  "Impossible d'ajouter la photo. Vérifiez l'accès aux photos ou à l'appareil photo dans les réglages."

export interface PhotoPicking {
  /** From the choice until the photo is in the form. */
  isPicking: boolean
  pickProductPhoto: (source: PhotoSource) => void
}

type Handle = Pick<ReturnType<typeof useProductForm>, 'change' | 'keepChanges' | 'forgetKept'>

export function useProductPhoto({ change, keepChanges, forgetKept }: Handle): PhotoPicking {
  const [isPicking, setPicking] = useState(false)
  async function pickProductPhoto(source: PhotoSource) {
    setPicking(true)
    // Stored before the wait, because the page may be loaded anew while the camera is in front.
    keepChanges()
    try {
      const photo = await importProductPhoto(source)
      // Without a photo the form stays as it was.
      if (photo) change({ photo })
    } catch (error) {
      // A refusal carries its own message for the user; other errors are logged and shown in
      // general words.
      if (!isRefused(error)) console.error('Erreur sélection photo produit:', error)
      showAppSnack(isRefused(error) ? error.message : unexpectedFault, { error: true })
    }
    // Reached after a failure too, so the button is freed and no stored changes linger.
    forgetKept()
    setPicking(false)
  }
  return { isPicking, pickProductPhoto }
}
