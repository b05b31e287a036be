import type { MouseEvent } from 'react'

/** Takes a press anywhere on a row or tile but on its own controls, one of which does the same for the keyboard. */
export function besideControls(action: () => void) {
  return ({ target }: MouseEvent) => {
    if (!(target as Element).closest('button, label')) action()
  }
}
