/*
 * Signs a user in by name and PIN, with a list on one side and the PIN panel on the other, or one
 * above the other on a narrow screen. The screen owns the choice of user; the panel owns the
 * digits typed and is made anew for each user. A PIN goes through usePinEntry to loginWithPin, and
 * a refusal is read back from the useAuth store. The keyboard is shared without overlap: the
 * screen takes the up and down arrows, the panel digits, Backspace, Delete and Escape.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query'
import clsx from 'clsx'
import { Check, Keyboard, Mail } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { host } from '../../link/page/host'
import { BrandMark } from '../../ui/BrandMark'
import { Icon } from '../../ui/Icon'
import { NumericKeypad } from '../../ui/NumericKeypad'
import { go } from '../../ui/navigation'
import { OvAmbientBackground } from '../../ui/OvAmbientBackground'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { OvLoading } from '../../ui/OvLoading'
import { OvMark } from '../../ui/OvMark'
import { OvSpinner } from '../../ui/OvSpinner'
import { useKeysOnTop } from '../../ui/useKeysOnTop'
import { useMediaQuery } from '../../ui/useMediaQuery'
import type { PinLoginUser } from '../host/AuthService'
import { ErrorBox } from './ErrorBox'
import { PinDots } from './PinDots'
import { pinDigit } from './pinDigit'
import { loginWithPin, useAuth } from './useAuth'
import { usePinEntry } from './usePinEntry'

/** Whoever works at the till picks their name and types six digits, on the pad or on a keyboard. */
export function PinLoginScreen() {
  const isWide = useMediaQuery('(min-width: 760px)')
  const place = useRef<HTMLElement>(null)
  // 'always' asks the host again at each mount, even if the cached list still counts as fresh, so
  // a user or PIN added meanwhile turns up. The cached list can be shown until the answer comes.
  const users = useQuery({
    queryKey: [['users', 'rights'], 'pin-login'],
    queryFn: () => host.auth.listPinLoginUsers(),
    refetchOnMount: 'always',
  })
  // The id is kept rather than the user, because a refetch may bring new objects for the same
  // people.
  const [selectedId, select] = useState<number>()
  // Before a choice, or when the chosen user is no longer in the list, the first one is taken.
  // Selected is undefined only while there is no data or the list is empty.
  const selected = users.data?.find(user => user.id === selectedId) ?? users.data?.[0]

  useKeysOnTop(place, ({ key }) => {
    // Any other key finds no entry, so step is undefined and the handler returns false below.
    const step = { ArrowUp: -1, ArrowDown: 1 }[key]
    // A change of user during a sign-in would replace the panel that is waiting for the answer, so
    // the arrows do nothing then.
    if (!step || !users.data || !selected || useAuth.getState().isLoading) return false
    // indexOf works because selected comes out of this same array. At the ends the index misses: 0
    // - 1 = -1, or 2 + 1 = 3 in a list of three, gives undefined and the choice stays. The key
    // still counts as handled.
    const next = users.data[users.data.indexOf(selected) + step]
    if (next) select(next.id)
    return true
  })

  // Built once and placed in whichever layout applies, so the wide and narrow screens differ only
  // in arrangement and in isStrip.
  const list = <UserList users={users} selected={selected} select={select} isStrip={!isWide} />
  // The key makes React mount a new panel when the user changes. Without it, digits typed for one
  // person and the error shown to them would carry over to the next.
  const panel = selected ? <PinPanel key={selected.id} user={selected} /> : <NobodySelected />
  return (
    <main ref={place} className="relative isolate flex h-full overflow-y-auto">
      <div className="fixed inset-0 -z-10">
        <OvAmbientBackground />
      </div>
      {isWide ? (
        <div className="m-auto flex min-h-[min(100%,748px)] w-full max-w-242 gap-5 p-6">
          <OvGlassCard onDecor className="flex w-85 shrink-0 flex-col gap-4">
            <Header />
            <h2 className="mt-1 overline-label">UTILISATEURS</h2>
            <div className="relative flex-1">
              <div className="absolute inset-0 overflow-y-auto">{list}</div>
            </div>
            <EmailLogin />
          </OvGlassCard>
          <div className="m-auto min-w-0 flex-1">{panel}</div>
        </div>
      ) : (
        <div className="flex min-w-0 flex-1 flex-col gap-4 p-4">
          <Header />
          {list}
          {panel}
          <EmailLogin />
        </div>
      )}
    </main>
  )
}

function Header() {
  return (
    <header className="flex items-center gap-3">
      <BrandMark size={46} glow />
      <div>
        <h1 className="display-22">Korvalo</h1>
        <p className="body-13 text-muted">Connexion rapide</p>
      </div>
    </header>
  )
}

const EmailLogin = () => (
  <OvButton label="Connexion par email" variant="ghost" icon={Mail} expand action={() => go('/login')} />
)

interface UserListProps {
  users: UseQueryResult<PinLoginUser[]>
  /**
   * Must be an object out of users.data, not a copy: the tiles compare by identity to find the
   * selected one.
   */
  selected?: PinLoginUser
  select: (id: number) => void
  isStrip: boolean
}

function UserList({ users, selected, select, isStrip }: UserListProps) {
  // Pending and error have to be dealt with before the length is read, as data may be undefined
  // until then.
  if (users.isPending) return <OvLoading />
  if (users.isError) return <p className="text-center text-error-text">Erreur: {users.error.message}</p>
  if (users.data.length === 0) {
    return (
      <div className="whitespace-pre-line">
        <OvEmptyState
          pattern="diagonal"
          title={'Aucun utilisateur\navec PIN configuré'}
          text="Connectez-vous par email pour continuer."
        />
      </div>
    )
  }
  // The strip scrolls sideways with tiles of a fixed width; the column leaves scrolling to the box
  // around it on the wide screen.
  return (
    <ul className={clsx('flex gap-2', isStrip ? 'shrink-0 overflow-x-auto' : 'flex-col')}>
      {users.data.map(user => (
        <li
          key={user.id}
          className={
            isStrip ? 'flex h-16 w-55 shrink-0 rounded-[16px] bg-surface touch:h-18' : 'flex min-h-15 touch:min-h-17'
          }
        >
          <UserTile user={user} isSelected={user === selected} select={() => select(user.id)} />
        </li>
      ))}
    </ul>
  )
}

function UserTile({ user, isSelected, select }: { user: PinLoginUser; isSelected: boolean; select: () => void }) {
  const tile = useRef<HTMLButtonElement>(null)
  // The arrow keys can select a tile that is out of sight. 'nearest' scrolls just far enough to
  // show it and not at all if it is already visible, so a click on a visible tile doesn't make the
  // list jump.
  useEffect(() => {
    if (isSelected) tile.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [isSelected])
  return (
    <button
      ref={tile}
      type="button"
      aria-pressed={isSelected}
      onClick={select}
      className={clsx(
        'flex w-full min-w-0 items-center gap-3 rounded-[16px] border px-2.5 text-left',
        isSelected ? 'border-brand bg-brand-tint' : 'border-transparent hover:bg-wash',
      )}
    >
      <OvAvatar name={user.name} size={44} selected={isSelected} />
      <span className="min-w-0 flex-1">
        <span className={clsx('block truncate body-15 font-semibold', isSelected && 'text-brand-ink')}>
          {user.name}
        </span>
        <span className="block truncate body-12.5 text-muted">{user.roleName ?? 'Utilisateur'}</span>
      </span>
      {isSelected && <Icon icon={Check} className="text-brand-ink" />}
    </button>
  )
}

const NobodySelected = () => (
  <OvGlassCard onDecor strong spacing={64} className="flex flex-col items-center gap-4 text-center">
    <OvMark pattern="diagonal" />
    <p className="display-18 whitespace-pre-line">{'Sélectionnez un utilisateur\npour continuer'}</p>
  </OvGlassCard>
)

/**
 * Relies on being mounted per user: it has no code to reset the digits when user changes.
 */
function PinPanel({ user }: { user: PinLoginUser }) {
  const place = useRef<HTMLDivElement>(null)
  // Undefined stands for success. After a refusal the error is fetched with getState(), since the
  // callback runs on after the await and needs the store's present value, not one from an earlier
  // render.
  const pin = usePinEntry(async typed => ((await loginWithPin(user.id, typed)) ? undefined : useAuth.getState().error))

  useKeysOnTop(place, event => {
    const digit = pinDigit(event)
    if (digit) {
      // A held digit is swallowed without being added: it still returns true, so nothing else
      // receives it. Backspace and Delete do repeat, so holding one empties the entry.
      if (!event.repeat) pin.add(digit)
    } else if (event.key === 'Backspace' || event.key === 'Delete') pin.removeLast()
    else if (event.key === 'Escape') pin.clear()
    else return false
    return true
  })

  return (
    <OvGlassCard onDecor strong spacing={24} className="flex flex-col items-center text-center">
      <div ref={place} className="flex max-w-full flex-col items-center gap-2">
        <OvAvatar name={user.name} size={60} selected />
        <p className="max-w-full truncate body-15 font-semibold">{user.name}</p>
      </div>
      <h2 className="mt-3 mb-4 display-24">Entrez votre PIN</h2>
      <PinDots length={pin.length} size={18} error={Boolean(pin.error)} />
      <div className="flex h-14 items-center justify-center">
        {pin.busy ? <OvSpinner size={20} /> : pin.error && <ErrorBox text={pin.error} />}
      </div>
      <NumericKeypad enabled onDigit={pin.add} onBackspace={pin.removeLast} onClear={pin.clear} />
      <p className="mt-4 flex items-center gap-2 body-12.5 text-muted">
        <Icon icon={Keyboard} size={16} />
        Vous pouvez aussi taper votre PIN au clavier
      </p>
    </OvGlassCard>
  )
}
