/*
 * Looks for a Chromium that is already there, tries to install one where it can, and ends the
 * process with a message when there is still none.
 */
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { stop } from './prepare.mjs'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** The browser of the journeys: from KORVALO_CHROMIUM or the PATH; on Debian, as root, it is installed. */
export function findChromium() {
  // An empty variable counts as unset.
  const found = process.env.KORVALO_CHROMIUM || onPath()
  if (found) return found
  if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
    console.error('Installation de Chromium…')
    spawnSync('apt-get', ['update'], { stdio: 'ignore' })
    spawnSync('apt-get', ['install', '-y', 'chromium'], { stdio: 'ignore' })
  }
  // The outcome of the installation isn't read: searching the PATH again tells whether it worked.
  return (
    onPath() ?? stop('Les tests ont besoin de Chromium : installez-le, ou donnez son chemin dans KORVALO_CHROMIUM.')
  )
}

function onPath() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  // An earlier folder wins over an earlier name.
  return folders.flatMap(folder => names.map(name => join(folder, name))).find(path => existsSync(path))
}
