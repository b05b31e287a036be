import { formatCount, plural } from '../common/format'

/** One backup of the shop's data, in the folder of this device. */
export interface BackupInfo {
  fileName: string
  createdAt: Date
  /** Of the data, unpacked. */
  sizeBytes: number
  /** How many it holds, as far as it says so: two of the same minute are told apart by them. */
  salesCount?: number
}

export const salesText = ({ salesCount }: BackupInfo) =>
  salesCount === undefined ? '' : ` · ${formatCount(salesCount)} vente${plural(salesCount)}`

/** How an operation on backups ended, in the words that the user reads. */
export interface BackupResult {
  success: boolean
  message: string
  /** Who can sign in with the backup, when whoever restores it can't: nothing has been replaced until that is accepted. */
  strangers?: string[]
  /** What a restore has replaced is a backup now. Damaged data are gone. */
  keepsReplaced?: boolean
}

export const backupEnding = '.korvalo.backup'

/** How the name of one begins that holds what a restore has replaced. */
export const beforeRestore = 'avant_restauration'

export function sizeText(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`
  const kilobytes = bytes / 1024
  if (kilobytes < 1024) return `${kilobytes.toFixed(1)} KB`
  const megabytes = kilobytes / 1024
  return megabytes < 1024 ? `${megabytes.toFixed(1)} MB` : `${(megabytes / 1024).toFixed(1)} GB`
}
