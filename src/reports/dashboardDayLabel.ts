/**
 * Builds French day labels from a date's local weekday, day and month; the weekdays start with
 * Sunday because getDay() returns 0 for it.
 */
const weekdays = ['Dimanche', 'Lundi', 'Mardi', 'Mercredi', 'Jeudi', 'Vendredi', 'Samedi']
const months = [
  'janvier',
  'février',
  'mars',
  'avril',
  'mai',
  'juin',
  'juillet',
  'août',
  'septembre',
  'octobre',
  'novembre',
  'décembre',
]

/** "Lundi 21 décembre" */
export const dashboardDayLabel = (day: Date) => `${weekdays[day.getDay()]} ${day.getDate()} ${months[day.getMonth()]}`

/** "Lun", for the foot of a chart. */
export const shortWeekday = (day: Date) => weekdays[day.getDay()]!.slice(0, 3)
