/** The prescription that a sale is served on, or the reason why it goes without one. */
export interface PrescriptionDraft {
  patientName: string
  /** The name is that of the cart's patient, and changes with them. */
  isForCustomer?: boolean
  prescriberName: string | null
  /** Speciality or place of work. */
  prescriberInfo: string | null
  /** Otherwise it came with the prescriber who was chosen, and goes with that choice. */
  isInfoTyped?: boolean
  prescribedOn: Date | null
  /** Sold without a prescription, which somebody has authorised. */
  exempted: boolean
  /** What was authorised then, by product. */
  exemptedQuantities?: [productId: number, quantity: number][]
  /** A remark; for an exemption, its reason. */
  notes: string | null
  /** How often it may be served again. */
  renewals: number
  /** The prescription that this sale renews. */
  parentId: number | null
  /**
   * How many times are served at once, as the pharmacist said, of so many that the quantities could be. None when it is the
   * rest of what was served before.
   */
  renewed?: { times: number; most: number }
}
