import { build, version } from '../../../package.json'
import { type JsonObject, numberIn, objectIn, textIn } from '../jsonFields'
import type { UpdateManifest } from '../UpdateState'

/** The message is the sentence that the user reads. */
export class UpdateException extends Error {
  override name = 'UpdateException'
}

export const appVersionLabel = `${version} (build ${build})`

/** The newest version on the maker's site; undefined when it is this one. */
export async function fetchLatest(site: string): Promise<UpdateManifest | undefined> {
  const manifest = readManifest(await getText(`${site}/updates/korvalo/android/latest.json`))
  return manifest.build > build ? manifest : undefined
}

async function getText(address: string): Promise<string> {
  try {
    const signal = AbortSignal.timeout(20_000)
    const response = await fetch(address, { headers: { 'cache-control': 'no-cache' }, signal })
    if (response.status === 200) return await response.text()
    throw new UpdateException(
      response.status === 404
        ? 'Aucune version publiée pour le moment.'
        : `Serveur de mises à jour : erreur ${response.status}`,
    )
  } catch (error) {
    if (error instanceof UpdateException) throw error
    const isLate = (error as Error).name === 'TimeoutError'
    throw new UpdateException(isLate ? 'Le serveur de mises à jour ne répond pas.' : 'Pas de connexion internet.')
  }
}

function readManifest(text: string): UpdateManifest {
  try {
    const json = objectIn(JSON.parse(text), 'latest.json')
    return {
      version: textIn(json, 'version'),
      build: Math.trunc(numberIn(json, 'build')),
      mandatory: isMandatory(json),
    }
  } catch {
    throw new UpdateException('Fichier de version illisible.')
  }
}

function isMandatory({ mandatory = false }: JsonObject): boolean {
  if (typeof mandatory !== 'boolean') throw new TypeError('mandatory')
  return mandatory
}
