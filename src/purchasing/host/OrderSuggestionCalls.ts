import type { Background } from '../../app/host/Background'
import type { FirstSuggestions } from './orderTasks'

/** Reads what the shop should order beside the till, which goes on selling. */
export class OrderSuggestionCalls {
  constructor(private readonly background: Background) {}

  firstSuggestions(days: number): Promise<FirstSuggestions> {
    return this.background.run.firstSuggestions(days)
  }

  /** Packed: thousands of lines pass through as they are. The page unpacks them with `decode`. */
  packedSuggestions(days: number): Promise<Uint8Array> {
    return this.background.run.packSuggestions(days)
  }
}
