/*
 * Starts the page: it takes its id, opens the link to the host, renders the routes, and only then
 * attaches what runs beside them. Importing the router has already called `host.opening.open()`,
 * and that call waits until `openLink` has a link to announce.
 */
import '../../ui/theme.css'
import { QueryClientProvider } from '@tanstack/react-query'
import { createRoot } from 'react-dom/client'
import { beforeLogout } from '../../auth/page/useAuth'
import { takeOverDrafts } from '../../auth/page/useDraft'
import { openLink } from '../../link/page/openLink'
import { keepPageId } from '../../link/page/pageId'
import { queries } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { relayConnection } from '../../sync/page/relayConnection'
import { actAsInstrument } from '../../ui/actAsInstrument'
import { AppRoot } from './AppRoot'
import { followClock } from './followClock'
import { loadAhead } from './router'

// `openLink` writes this id into the address of its socket, so it comes first.
keepPageId()
takeOverDrafts()
openLink()

createRoot(document.getElementById('root') as HTMLElement).render(
  <QueryClientProvider client={queries}>
    <AppRoot />
  </QueryClientProvider>,
)

// What no screen has thought of is said all the same.
addEventListener('unhandledrejection', ({ reason }) => showFailure(reason))
actAsInstrument()
relayConnection()
// Imported only at logout, so the cart isn't part of the first load.
beforeLogout(async () => (await import('./leaveCart')).leaveCart())
followClock()
loadAhead()
