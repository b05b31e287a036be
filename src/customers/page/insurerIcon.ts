/*
 * Picks an insurer's icon from its kind; the record type makes the compiler demand an icon for
 * every kind there is.
 */
import { Building2, HandHeart, HeartHandshake, type LucideIcon, Shield } from 'lucide-react'
import type { Insurer } from '../../data/db/tables'
import { type InsurerKind, insurerKindOf } from '../insurers'

const icons: Record<InsurerKind, LucideIcon> = {
  cmu: HandHeart,
  mutual: HeartHandshake,
  private: Shield,
  company: Building2,
  other: Shield,
}

export const insurerIcon = (insurer: Pick<Insurer, 'kind'>): LucideIcon => icons[insurerKindOf(insurer)]
