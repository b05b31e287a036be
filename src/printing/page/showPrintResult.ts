/*
 * Shows the message of a print result as a snack, with the icon and error state that its success
 * calls for.
 */
import { Check, CircleAlert } from 'lucide-react'
import { showAppSnack } from '../../ui/showAppSnack'
import type { PrintResult } from '../PrinterLink'

export function showPrintResult({ success, message }: PrintResult): void {
  showAppSnack(message, { error: !success, icon: success ? Check : CircleAlert })
}
