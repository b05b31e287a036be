/** What is ticked of a list, and what else there is to say. */
export interface ChipChecklist {
  selected: string[]
  other: string
}

export const accessoryChoices = ['Chargeur', 'Câble', 'Coque', 'Carte SIM', 'Carte mémoire', 'Boîte', 'Écouteurs']
export const conditionChoices = [
  'Écran fissuré',
  'Rayures',
  "Ne s'allume pas",
  'Oxydé / mouillé',
  'Coque abîmée',
  'Boutons cassés',
]

/** As it is stored: the choices in their own order, whatever was ticked first. */
export const checklistText = (choices: string[], { selected, other }: ChipChecklist) =>
  [...choices.filter(choice => selected.includes(choice)), other.trim()].filter(Boolean).join(', ')

export function readChecklist(choices: string[], text: string | null): ChipChecklist {
  const pieces = (text ?? '').split(',').flatMap(piece => piece.trim() || [])
  const isChoice = (piece: string) => choices.includes(piece)
  return { selected: pieces.filter(isChoice), other: pieces.filter(piece => !isChoice(piece)).join(', ') }
}
