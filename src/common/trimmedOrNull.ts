/** What an optional field stores: spaces alone are nothing. */
export const trimmedOrNull = (text: string | null | undefined): string | null => text?.trim() || null
