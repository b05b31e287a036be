/*
 * Asks an update site for its JSON manifest and hands it on only when its build number is above
 * the installed one. The request, the judging of the status and the reading of the fields are
 * separate steps, and fetchLatest runs them in that order. What fails in any of them comes out as
 * an UpdateException with a French sentence, so a caller can show the message as it stands.
 */
import { build, version } from '../../../package.json'
import { isAbsent, type JsonObject, numberIn, objectIn, textIn } from '../jsonFields'
import type { UpdateManifest } from '../UpdateState'

/** The message is the sentence that the user reads. */
export class UpdateException extends Error {
  override name = 'UpdateException'
}

export const appVersionLabel = `${version} (build ${build})`

/** The newest version on the maker's site; undefined when it is this one. */
export async function fetchLatest(site: string): Promise<UpdateManifest | undefined> {
  const manifest = readManifest(await getText(`${site}/updates/korvalo/android/latest.json`))
  // Build numbers decide, not version texts: with build 7 installed, a manifest of build 7 or 6
  // gives undefined and one of build 8 is returned.
  return manifest.build > build ? manifest : undefined
}

async function getText(address: string): Promise<string> {
  const { status, text } = await download(address)
  if (status === 200) return text
  if (status === 404) throw new UpdateException('Aucune version publiée pour le moment.')
  throw new UpdateException(`Serveur de mises à jour : erreur ${status}`)
}

async function download(address: string): Promise<{ status: number; text: string }> {
  try {
    // The signal also covers the reading of the body, so the 20 seconds are for the whole exchange
    // and not just for the first answer.
    const signal = AbortSignal.timeout(20_000)
    const response = await fetch(address, { headers: { 'cache-control': 'no-cache' }, signal })
    // The await keeps a connection that breaks off midway through the body inside this try.
    return { status: response.status, text: await response.text() }
  } catch (error) {
    const isLate = (error as Error).name === 'TimeoutError'
    throw new UpdateException(isLate ? 'Le serveur de mises à jour ne répond pas.' : 'Pas de connexion internet.')
  }
}

function readManifest(text: string): UpdateManifest {
  try {
    const json = objectIn(JSON.parse(text), 'latest.json')
    // One that doesn't name its package isn't ready to be downloaded.
    for (const name of ['url', 'sha256']) textIn(json, name)
    // The size must be a number for the manifest to count as readable, but like the url and the
    // hash it isn't returned.
    numberIn(json, 'size')
    return {
      version: textIn(json, 'version'),
      build: Math.trunc(numberIn(json, 'build')),
      mandatory: isMandatory(json),
    }
  } catch {
    // Broken JSON and the TypeErrors of the field readers end here alike; their own messages are
    // dropped.
    throw new UpdateException('Fichier de version illisible.')
  }
}

function isMandatory({ mandatory }: JsonObject): boolean {
  // Left out or null means not mandatory. Any other non-boolean, such as the text "true", makes
  // the whole manifest unreadable.
  if (isAbsent(mandatory)) return false
  if (typeof mandatory !== 'boolean') throw new TypeError('mandatory')
  return mandatory
}
