import { LostLinkNotice } from './LostLinkNotice'

export function AppRoot() {
  return <LostLinkNotice />
}
