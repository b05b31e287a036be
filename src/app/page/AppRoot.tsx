import { RouterProvider } from 'react-router/dom'
import { LostLinkNotice } from './LostLinkNotice'
import { router } from './router'

export function AppRoot() {
  return (
    <>
      <RouterProvider router={router} />
      <LostLinkNotice />
    </>
  )
}
