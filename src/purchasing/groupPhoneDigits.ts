/** "0707070707" gives "07 07 07 07 07"; what is too short to be a number stays as typed. */
export function groupPhoneDigits(phone: string): string {
  const digits = phone.replace(/\D/g, '')
  return digits.length < 8 ? phone : digits.replace(/(\d\d)(?=\d)/g, '$1 ')
}
