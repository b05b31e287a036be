import { foldSearchText } from '../common/foldSearchText'

/** What tells numbers on papers and boxes apart: "BL-7782" is also written "bl 7782". */
export const lettersAndFigures = (number: string | null) => foldSearchText(number).replace(/[^a-z\d]/g, '')
