/** Either bound may be left out; `to` isn't part of it. */
export interface Period {
  from?: Date
  to?: Date
}
