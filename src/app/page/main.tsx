import '../../ui/theme.css'
import { QueryClientProvider } from '@tanstack/react-query'
import { createRoot } from 'react-dom/client'
import { AppRoot } from './AppRoot'
import { openLink, queries } from './host'
import { keepFieldInView } from './keepFieldInView'
import { loadAhead } from './router'

openLink()

createRoot(document.getElementById('root') as HTMLElement).render(
  <QueryClientProvider client={queries}>
    <AppRoot />
  </QueryClientProvider>,
)

keepFieldInView()
loadAhead()
