import { useMediaQuery } from './useMediaQuery'

/** Whether the window has room for the navigation beside the page. */
export const useIsWide = () => useMediaQuery('(min-width: 800px) and (min-height: 480px)')
