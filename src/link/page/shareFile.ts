import { Refused } from '../Refused'
import { renewCookie } from './renewCookie'

/**
 * Hands a file of the host to the system's share sheet; where there is none, or not for this kind, it is saved. False
 * when the user went back.
 */
export async function shareFile(address: string, name: string, type: string, texts: ShareData): Promise<boolean> {
  const withFile = (parts: BlobPart[]) => ({ ...texts, files: [new File(parts, name, { type })] })
  await renewCookie()
  // A file may be larger than the memory: it is read only when it can be shared.
  if (!navigator.canShare?.(withFile([]))) {
    Object.assign(document.createElement('a'), { href: address, download: name }).click()
    return true
  }
  const answer = await fetch(address)
  if (!answer.ok) throw new Refused('Le fichier n’est plus là : recommencez.')
  return navigator.share(withFile([await answer.blob()])).then(
    () => true,
    (error: Error) => {
      if (error.name === 'AbortError') return false
      throw error
    },
  )
}
