import { showAppSnack } from '../../ui/showAppSnack'
import type { PrintResult } from '../PrinterLink'

export function showPrintResult({ success, message }: PrintResult): void {
  showAppSnack(message, { error: !success })
}
