/** A fault that whoever starts the till can mend: its message is all that is shown. */
export class StartFault extends Error {
  override name = 'StartFault'
}
