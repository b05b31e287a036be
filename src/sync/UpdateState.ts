/** What the maker's site says of the newest version. */
export interface UpdateManifest {
  version: string
  build: number
  mandatory: boolean
}

export type UpdateStatus = 'idle' | 'checking' | 'upToDate' | 'available' | 'error'

export interface UpdateState {
  status: UpdateStatus
  /** The newest version, when it is newer than this one. */
  manifest?: UpdateManifest
  errorMessage?: string
  /** Somebody has chosen "Plus tard". */
  dismissed: boolean
  /** "2.0.0 (build 5)" */
  installed: string
  /** None when no update site is known. */
  downloadPage?: string
}

/** A mandatory version can't be put off. */
export function isAnnounced({ status, manifest, dismissed }: UpdateState): boolean {
  return manifest !== undefined && (status === 'available' || status === 'error') && (!dismissed || manifest.mandatory)
}
