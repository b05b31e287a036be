/** The owner's account that a new shop starts with. */
export interface SeedSettings {
  ownerEmail: string
  ownerPassword: string
  ownerPin: string
}
