import { create } from 'zustand'
import type { Role } from '../../data/db/tables'
import { host, onForgotten } from '../../link/page/host'
import { useLink } from '../../link/page/openLink'
import { onChanged, queries } from '../../link/page/queries'
import { isRefused } from '../../link/Refused'
import type { SignedIn } from '../host/AuthService'
import type { OwnerSetupFaults, OwnerSetupForm } from '../host/OwnerSetupService'
import type { UserProfile } from '../host/userProfile'
import { PermissionSet } from '../PermissionSet'

interface AuthState {
  /** False until the host has said who is signed in on this page: a reload doesn't sign anybody out. */
  isKnown: boolean
  user?: UserProfile
  role?: Role | null
  permissions: PermissionSet
  /** The user's open till session. */
  openSession?: SignedIn['openSession']
  isLoading: boolean
  /** The host has started anew, or has taken the page for closed: the PIN is asked for over the page, which stays. */
  isForgotten?: boolean
  /** Why the last sign-in was refused. */
  error?: string
}

const signedOut: AuthState = { isKnown: true, permissions: PermissionSet.empty, isLoading: false }

/**
 * Who is signed in here, as the host has it: read when the link opens, and again whenever a user, a right or a
 * till session has changed.
 */
export const useAuth = create<AuthState>(() => ({ ...signedOut, isKnown: false }))

/** What the signed-in user may do; outside of components, `useAuth.getState().permissions`. */
export const usePermissionSet = () => useAuth(auth => auth.permissions)

useLink.subscribe(({ state }) => {
  if (state === 'open') returned = readSignedIn(true)
})
onChanged(topic => {
  if (topic === 'session' || topic === 'users' || topic === 'rights') readSignedIn()
})

/** What was read with other rights is read anew; what was read for somebody else isn't even shown until then. */
useAuth.subscribe(({ user, permissions }, before) => {
  if (!user || !before.isKnown) return
  if (user.id !== before.user?.id) queries.removeQueries({ type: 'inactive' })
  else if (!permissions.equals(before.permissions)) queries.invalidateQueries()
})

/** Read when the link was last opened. */
let returned: Promise<void> | undefined

onForgotten(async () => {
  await returned
  if (!useAuth.getState().isForgotten) return false
  return new Promise(resolve => {
    const stop = useAuth.subscribe(({ user, isForgotten }) => {
      if (isForgotten) return
      stop()
      resolve(user !== undefined)
    })
  })
})

async function readSignedIn(isLinkNew = false): Promise<void> {
  try {
    const signedIn = await host.auth.signedIn()
    const { isKnown, user, isForgotten } = useAuth.getState()
    if (!signedIn && user && (isLinkNew || isForgotten)) return useAuth.setState({ isForgotten: true })
    // Every sale changes the totals of its till session: the menus needn't be drawn anew for that.
    if (isKnown && !isForgotten && JSON.stringify(signedIn) === shown) return
    useAuth.setState(({ isLoading, error }) => ({ ...stateOf(signedIn), isLoading, error }), true)
  } catch {
    // Whoever was signed in still is: the next opening of the link asks again.
    useAuth.setState({ isKnown: true })
  }
}

/** What the state was made of. */
let shown: string | undefined

function stateOf(signedIn: SignedIn | undefined): AuthState {
  shown = JSON.stringify(signedIn)
  if (!signedIn) return signedOut
  const { allowsAll, keys } = signedIn.permissions
  return { ...signedOut, ...signedIn, permissions: new PermissionSet(allowsAll, new Set(keys)) }
}

export const loginWithPassword = (email: string, password: string) =>
  login(() => host.auth.loginWithPassword(email, password))

export const loginWithPin = (userId: number, pin: string) => login(() => host.auth.loginWithPin(userId, pin))

/** True when it succeeded; otherwise the state's `error` says why not. */
async function login(signIn: () => Promise<SignedIn>): Promise<boolean> {
  useAuth.setState({ isLoading: true, error: undefined })
  try {
    useAuth.setState(stateOf(await signIn()), true)
    return true
  } catch (error) {
    const { message } = error as Error
    useAuth.setState({ isLoading: false, error: isRefused(error) ? message : `Erreur de connexion: ${message}` })
    return false
  }
}

/** Signs the owner in, unless there is something to correct: then it says what, by field. */
export async function completeOwnerSetup(form: OwnerSetupForm): Promise<OwnerSetupFaults> {
  const answer = await host.ownerSetup.completeOwnerSetup(form)
  if ('faults' in answer) return answer.faults
  useAuth.setState(stateOf(answer.signedIn), true)
  return {}
}

let putAway = async () => {}

/** What the user has in hand is put away under their name, while they are still signed in. */
export function beforeLogout(work: () => Promise<void>): void {
  putAway = work
}

export async function logout(): Promise<void> {
  await putAway()
  await host.auth.logout()
  leave()
}

/** For somebody else to sign in. */
export const leave = () => useAuth.setState(stateOf(undefined), true)
