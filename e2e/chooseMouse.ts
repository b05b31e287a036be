import { testPage } from '../src/link/host/testPage'
import { owner } from './signIn'
import type { Till } from './till'

/** The browser of the journeys has no mouse that a page could see: the till is told that there is one. */
export async function chooseMouse({ address }: Till): Promise<void> {
  const { call, close } = await testPage(address)
  await call('opening.open')
  await call('auth.loginWithPin', 1, owner.pin)
  await call('appearance.save', { uiPrefs: { touchMode: 'mouse', reducedEffects: false } })
  close()
}
