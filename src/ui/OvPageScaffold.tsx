import { type ComponentType, createContext, createElement, type ReactNode, useContext } from 'react'

export interface OvPageScaffoldProps {
  title: string
  /** Fills the height below the header, and scrolls when it is taller. */
  children: ReactNode
  /** Controls at the right of the title. */
  actions?: ReactNode
  /** Offers "Retour", which leads here when no page lies below this one; no such page, no "Retour". */
  backRoute?: string
  /** False only for a page that must not be left through the menu. */
  showNavigation?: boolean
  /** False for a page whose own controls take the place of header and dock. */
  showHeader?: boolean
}

/** Header, menu and dock know every domain: the roof hands them in. */
export const PageFrame = createContext<ComponentType<OvPageScaffoldProps>>(({ children }) => children)

/** The frame of a routed page: its header, and the navigation that the window and the user's choice call for. */
export const OvPageScaffold = (props: OvPageScaffoldProps) => createElement(useContext(PageFrame), props)
