import '../../ui/theme.css'
import { QueryClientProvider } from '@tanstack/react-query'
import { createRoot } from 'react-dom/client'
import { AppRoot } from './AppRoot'
import { openLink, queries } from './host'

openLink()

createRoot(document.getElementById('root') as HTMLElement).render(
  <QueryClientProvider client={queries}>
    <AppRoot />
  </QueryClientProvider>,
)
