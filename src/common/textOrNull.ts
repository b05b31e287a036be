/** What an optional field stores: spaces alone are nothing. */
export const textOrNull = (text: string | null | undefined): string | null => text?.trim() || null
