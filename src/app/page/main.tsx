import '../../ui/theme.css'
import { QueryClientProvider } from '@tanstack/react-query'
import { createRoot } from 'react-dom/client'
import { AppRoot } from './AppRoot'
import { actAsInstrument } from './actAsInstrument'
import { openLink, queries } from './host'
import { keepPageId } from './pageId'
import { loadAhead } from './router'

keepPageId()
openLink()

createRoot(document.getElementById('root') as HTMLElement).render(
  <QueryClientProvider client={queries}>
    <AppRoot />
  </QueryClientProvider>,
)

actAsInstrument()
loadAhead()
