/*
 * Takes the count of one inventory line, typed by hand or ended by scanning the next article. Each
 * entry is kept together with the stock shown at that moment, and both go to countLine, so that
 * sales made in between can be told from a real difference. Saving reads the entry from a ref
 * rather than from the state, because a scan may change the field and save before the next render.
 */
import { useQuery } from '@tanstack/react-query'
import { useLayoutEffect, useRef, useState } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { useHandScanner } from '../../ui/useHandScanner'
import type { InventoryLineView } from '../inventory'
import { type Counted, CountField } from './CountField'
import { countLine, useInventoryLine } from './inventoryLines'

interface CountLineDialogProps {
  line: InventoryLineView
  /** What was typed before this dialog was here. */
  typed: string
  scan: (code: string) => void
  close: () => void
}

export function CountLineDialog({ line, typed, scan, close }: CountLineDialogProps) {
  const field = useRef<HTMLInputElement>(null)
  const current = useInventoryLine(line)
  // The hint shows the expected quantity until something is typed, then the stock of that moment:
  // expected 5, but 4 in stock when typing, reads as 4.
  const { expectedQuantity, stockQuantity } = current
  /** None: the former count stands. */
  const [counted, setCounted] = useState<Counted | undefined>(typed ? { text: typed, shown: stockQuantity } : undefined)
  const former = line.countedQuantity === null ? '' : formatQuantity(line.countedQuantity)
  const { busy, error, submit } = useSubmission()
  // Until this is read, the default of zero hides the remark about paused sales.
  const { data: paused = 0 } = useQuery({
    queryKey: [['heldSales'], 'pausedQuantity', line.id],
    queryFn: () => host.inventories.pausedQuantity(line.id),
  })
  const { data: opened = [] } = useQuery({
    queryKey: [['catalogue'], 'openedUnits', line.id],
    queryFn: () => host.inventories.openedUnits(line.id),
  })

  useLayoutEffect(() => {
    // What is typed now goes on from there; a former count would be replaced.
    if (typed) field.current?.setSelectionRange(typed.length, typed.length)
  }, [typed])

  /** A scanned code has just been taken out of the field again, before the page is drawn. */
  const latest = useRef(counted)
  // The ref and the state have to change together: the first is what gets saved, the second what
  // is drawn.
  function count(counted?: Counted) {
    latest.current = counted
    setCounted(counted)
  }
  const save = () =>
    submit(async () => {
      // Only a new entry is saved. Without one the text gives no quantity, so the dialog closes
      // and the former count stays. It also stays open if countLine answers false.
      const { text = '', shown = 0 } = latest.current ?? {}
      const quantity = parseQuantityText(text)
      if (quantity === null || (await countLine(current, quantity, shown))) close()
    })
  // The code is passed on first, then this count is saved without another key press.
  useHandScanner(field, code => {
    scan(code)
    save()
  })

  return (
    <FormDialog
      title={line.label}
      width={340}
      confirm="OK"
      submit={parseQuantityText(counted?.text ?? former) === null ? undefined : save}
      busy={busy}
      close={close}
    >
      <p className="tabular-nums">
        Attendu: {formatQuantity(counted?.shown ?? expectedQuantity)}
        {paused > 0 && `, dont ${formatQuantity(paused)} pour des ventes en pause`}
      </p>
      {opened.length > 0 && (
        <p className="wrap-anywhere text-muted tabular-nums">
          Fermés seulement. L'ouvert se compte à part :{' '}
          {opened.map(({ label, quantity }) => `${formatQuantity(quantity)} × ${label}`).join(', ')}
        </p>
      )}
      <CountField
        label="Quantité comptée"
        enterKeyHint="done"
        former={former}
        shown={stockQuantity}
        counted={counted}
        onChange={count}
        error={error}
        autoFocus
        ref={field}
      />
    </FormDialog>
  )
}
