import { formatMoney } from '../../common/format'
import type { ReturnedCash } from '../host/returnCash'

/** After something that was paid from a till is taken back; `right` is what has to be entered in its place. */
export const whereCashIs = ({ amount, tillOf }: ReturnedCash, right: string) =>
  tillOf === null
    ? `La caisse qui a payé est déjà comptée : les ${formatMoney(amount)} ne reviennent dans aucune caisse. Enregistrez ${right} sans « Payé avec l'argent de la caisse ».`
    : `${formatMoney(amount)} de nouveau attendus en caisse : ${tillOf}`
