import { roundHalfAway } from '../common/roundHalfAway'

/** 12.54 gives "12,5". */
export const percentDigits = (percent: number) => (roundHalfAway(percent * 10) / 10).toFixed(1).replace('.', ',')

/** As reports write it; a document has a sign of its own for no margin. */
export const marginText = (percent: number | undefined, none = '—') =>
  percent === undefined ? none : `${percentDigits(percent)} %`
