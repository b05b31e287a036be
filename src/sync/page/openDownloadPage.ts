import type { UpdateState } from '../UpdateState'

/** Nothing is installed by itself: the maker's site tells how. */
export function openDownloadPage({ downloadPage }: UpdateState): void {
  window.open(downloadPage, '_blank', 'noopener')
}
