/*
 * Picks an image, refuses empty or oversized files, and has a worker shrink it to a data address.
 */
import { Refused } from '../../link/Refused'
import { pickFile } from '../../ui/pickFile'
import type { CompressedPhoto } from './photoWorker'

export type PhotoSource = 'camera' | 'files'

const largestFile = 20 * 1024 * 1024

/** Lets the user take or choose a photo, and answers its address (`data:`); nothing when they leave without one. */
export async function importProductPhoto(source: PhotoSource): Promise<string | undefined> {
  // On phones, capture asks for the rear camera; for files the option is left out.
  const file = await pickFile({ accept: 'image/*', ...(source === 'camera' && { capture: 'environment' }) })
  if (!file) return undefined
  if (file.size === 0) throw new Refused('Le fichier image est vide.')
  if (file.size > largestFile) throw new Refused('Image trop volumineuse (20 Mo max).')
  const photo = await compress(file)
  if (!photo) throw new Refused("Format d'image non reconnu. Utilisez une photo JPG ou PNG.")
  return photo
}

/**
 * Starts one worker per picture and ends it on success and failure alike, so none stays behind. An
 * unreadable picture arrives as null, not as an error.
 */
function compress(file: File): Promise<CompressedPhoto> {
  const worker = new Worker(new URL('./photoWorker.ts', import.meta.url), { type: 'module' })
  return new Promise<CompressedPhoto>((resolve, reject) => {
    worker.onmessage = ({ data }) => resolve(data)
    worker.onerror = reject
    worker.postMessage(file)
  }).finally(() => worker.terminate())
}
