import { Refused } from '../link/Refused'

/** Somebody has to answer before the sale can be recorded: the page asks the host for the question. */
export class Unanswered extends Refused {
  override name = 'Unanswered'

  constructor() {
    super("Il reste une question avant d'enregistrer la vente.")
  }
}
