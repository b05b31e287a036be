import { type ComponentProps, useRef } from 'react'
import { OvTextField } from './OvTextField'
import { showToast } from './showToast'
import { useHandScanner } from './useHandScanner'

/** Takes what is scanned wherever the cursor is. The code that it holds is replaced only when the cursor is in it. */
export function BarcodeField(props: ComponentProps<typeof OvTextField>) {
  const input = useRef<HTMLInputElement>(null)
  useHandScanner(input, code => {
    if (!props.value || document.activeElement === input.current) return props.onChange(code)
    if (code !== props.value) showToast('Code-barres conservé', { detail: toReplace(code), tone: 'warn' })
  })
  return <OvTextField {...props} ref={input} />
}

const toReplace = (code: string) => `Pour le remplacer par ${code}, touchez son champ et scannez à nouveau.`
