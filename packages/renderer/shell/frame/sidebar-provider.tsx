import { createContext, type ReactNode, useContext, useEffect, useEffectEvent, useState } from 'react'

const SIDEBAR_TOGGLE_KEY = 'b'

const COOKIE_NAME = 'sidebar_state'
const COOKIE_LIFETIME_SECONDS = 7 * 24 * 60 * 60

interface Sidebar {
  readonly state: 'expanded' | 'collapsed'
  readonly open: boolean
  setOpen(open: boolean): void
  readonly isMobile: boolean
  readonly openMobile: boolean
  setOpenMobile(open: boolean): void
  toggleSidebar(): void
}

const SidebarContext = createContext<Sidebar | null>(null)

interface SidebarProviderProps {
  /** False in a frame without navigation. */
  enabled: boolean
  isMobile: boolean
  open: boolean
  onOpenChange(open: boolean): void
  children: ReactNode
}

/** Whether the navigation is open, as a column or as the mobile sheet, and the chord that toggles it. */
export function SidebarProvider({ enabled, isMobile, onOpenChange, children, ...props }: SidebarProviderProps) {
  const [isSheetOpen, setOpenMobile] = useState(false)
  if (isSheetOpen && !isMobile) setOpenMobile(false)
  const open = enabled && props.open
  const openMobile = enabled && isSheetOpen

  function setOpen(next: boolean): void {
    if (!enabled) return
    onOpenChange(next)
    writeCookie(next)
  }
  const toggleSidebar = () => (isMobile ? setOpenMobile(!openMobile) : setOpen(!open))

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const isChord = (event.metaKey || event.ctrlKey) && !event.shiftKey && !event.altKey
    // In an editor the same chord makes text bold.
    if (!isChord || event.key.toLowerCase() !== SIDEBAR_TOGGLE_KEY || event.defaultPrevented) return
    event.preventDefault()
    toggleSidebar()
  })
  useEffect(() => {
    if (!enabled) return
    const listener = (event: KeyboardEvent) => onKeyDown(event)
    window.addEventListener('keydown', listener)
    return () => window.removeEventListener('keydown', listener)
  }, [enabled])

  const state = open ? 'expanded' : 'collapsed'
  return (
    <SidebarContext value={{ state, open, setOpen, isMobile, openMobile, setOpenMobile, toggleSidebar }}>
      <div data-slot="sidebar-wrapper" className="min-h-dvh w-full">
        {children}
      </div>
    </SidebarContext>
  )
}

export function useSidebar(): Sidebar {
  const sidebar = useContext(SidebarContext)
  if (sidebar === null) throw new Error('useSidebar must be used within SidebarProvider')
  return sidebar
}

function writeCookie(open: boolean): void {
  if (typeof cookieStore === 'undefined') {
    // biome-ignore lint/suspicious/noDocumentCookie: the fallback where there is no cookie store
    document.cookie = `${COOKIE_NAME}=${open}; path=/; max-age=${COOKIE_LIFETIME_SECONDS}`
    return
  }
  const expires = Date.now() + COOKIE_LIFETIME_SECONDS * 1000
  // The application's own scheme has no cookies. The state is also in local storage.
  cookieStore.set({ name: COOKIE_NAME, value: String(open), path: '/', expires }).catch(() => {})
}
