/** A rule of the shop refuses: the message is the whole sentence that the user reads. Other errors read "Erreur : " and their message. */
export class RuleError extends Error {
  override name = 'RuleError'
}
