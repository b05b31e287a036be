import { RouterProvider } from 'react-router/dom'
import { PageFrame } from '../../ui/OvPageScaffold'
import { AppFrame } from './AppFrame'
import { LostLinkNotice } from './LostLinkNotice'
import { router } from './router'

export function AppRoot() {
  return (
    <PageFrame value={AppFrame}>
      <RouterProvider router={router} />
      <LostLinkNotice />
    </PageFrame>
  )
}
