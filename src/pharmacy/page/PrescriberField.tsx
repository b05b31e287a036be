/*
 * A text field that suggests prescribers already known. The host's list is read once into the
 * query cache and filtered here as the name is typed. A chosen name is looked up again in that
 * list, so the parent receives the whole prescriber and not just the text.
 */
import { useQuery } from '@tanstack/react-query'
import { matchesSearch, searchableText, searchWords } from '../../common/foldSearchText'
import { host } from '../../link/page/host'
import { OvSuggestField } from '../../ui/OvSuggestField'
import type { Prescriber } from '../host/PrescriptionsRepository'

interface PrescriberFieldProps {
  value: string
  onChange: (name: string) => void
  error?: string
  autoFocus?: boolean
  /** One of an earlier prescription was chosen. */
  onPick: (prescriber: Prescriber) => void
}

/**
 * Counted after filtering, in the order the host gave.
 */
const mostProposed = 3

/** Proposes those who wrote earlier prescriptions. */
export function PrescriberField({ onPick, ...field }: PrescriberFieldProps) {
  // Empty until loaded, so the field can be typed in meanwhile.
  const { data: known = [] } = useQuery({
    queryKey: [['prescriptions'], 'prescribers'],
    queryFn: () => host.prescriptions.knownPrescribers(),
  })
  const words = searchWords(field.value)
  // An empty field proposes nobody.
  const fitting = known.filter(({ name }) => words.length > 0 && matchesSearch(searchableText([name]), words))
  return (
    <OvSuggestField
      label="Prescripteur *"
      hint="Ex : Dr Aya Kouassi"
      autoCapitalize="words"
      {...field}
      suggestions={fitting.slice(0, mostProposed).map(({ name, info }) => ({
        value: name,
        label: [name, info].filter(Boolean).join(' · '),
      }))}
      onPick={chosen => onPick(known.find(({ name }) => name === chosen)!)}
      data-testid="rx-prescriber"
    />
  )
}
