import { randomUUID } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { DocumentData, DocumentName } from '../../app/documentLayouts'
import type { Background } from '../../app/host/Background'
import { writeWhole } from '../../data/writeWhole'
import type { HostFile } from '../../link/host/HostFile'

/** A document that has been drawn, for the page to print, open or share. */
export interface PdfDocument {
  id: string
  name: string
}

/** Whoever has one open may print it, or load it again, until the next day. */
const keptFor = 24 * 3600 * 1000

/** Documents live for a day, or until the host ends. */
export class PdfDocuments {
  private readonly folder: string
  private readonly names = new Map<string, string>()

  constructor(
    private readonly background: Background,
    temporaryFolder: string,
  ) {
    this.folder = join(temporaryFolder, 'documents')
    rmSync(this.folder, { recursive: true, force: true })
  }

  /** `fileName` is what the document is saved as, without its ending. */
  async draw<Name extends DocumentName>(name: Name, data: DocumentData<Name>, fileName: string): Promise<PdfDocument> {
    return this.keep(await this.background.run.drawDocument(name, data), fileName)
  }

  /** For what is drawn where it is read, because it may be long. */
  keep(bytes: Uint8Array, fileName: string): PdfDocument {
    const id = randomUUID()
    mkdirSync(this.folder, { recursive: true })
    writeWhole(join(this.folder, id), bytes)
    this.names.set(id, `${fileName}.pdf`)
    setTimeout(() => this.forget(id), keptFor).unref()
    return { id, name: fileName }
  }

  private forget(id: string): void {
    this.names.delete(id)
    rmSync(join(this.folder, id), { force: true })
  }

  fileOf(id: string): HostFile | undefined {
    const name = this.names.get(id)
    return name === undefined ? undefined : { path: join(this.folder, id), type: 'application/pdf', name }
  }
}
