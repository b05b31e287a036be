import { CircleCheck, TriangleAlert } from 'lucide-react'

/** How the count compares with what should have been there. A franc more or less is none. */
export function cashGap(difference: number) {
  if (Math.abs(difference) < 1) return { tone: 'ok', label: 'Caisse juste', sign: '', icon: CircleCheck } as const
  return difference < 0
    ? ({ tone: 'err', label: 'Manquant', sign: '−', icon: TriangleAlert } as const)
    : ({ tone: 'warn', label: 'Excédent', sign: '+', icon: TriangleAlert } as const)
}
