/** A file that a page reads over HTTP. */
export interface HostFile {
  path: string
  type: string
  /** What it is saved as. */
  name?: string
}
