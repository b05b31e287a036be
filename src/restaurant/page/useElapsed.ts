import { useClock } from '../../ui/useClock'
import { formatElapsed } from '../formatElapsed'

/** How long ago something began. */
export const useElapsed = (since: Date) => useClock(() => formatElapsed(since))
