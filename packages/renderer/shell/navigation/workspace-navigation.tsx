import { useLocation } from '@tanstack/react-router'
import { lazy, Suspense, useCallback, useEffect, useLayoutEffect, useMemo, useRef } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { sidebarPreference, updateSidebarPreference } from '../columns/column-preferences'
import { useFrameLayout } from '../columns/workspace-layout'
import { useSidebar } from '../frame/sidebar-provider'
import { SidebarHeader } from '../header/sidebar-header'
import { AccountButton } from '../sidebar/account-button'
import { AI_DESTINATIONS, NEW_CHAT_DESTINATION } from '../sidebar/destinations'
import { WorkspaceSidebarBody } from '../sidebar/workspace-sidebar-body'
import { NavigationFrame } from './navigation-frame'
import { SidebarModeTabs } from './sidebar-mode-tabs'

// Only the browser form has a rail.
const SidebarRail = lazy(async () => ({ default: (await import('./sidebar-rail')).SidebarRail }))

// Long enough to see which row was chosen.
const CLOSE_AFTER_CLICK_MS = 150

/** A link can lead to a page that only the AI's sidebar lists. The user can still look at the other sidebar there. */
function useSidebarModeOfPage(): void {
  const aiPage = useLocation({
    select: (location) => AI_DESTINATIONS.find((page) => page !== NEW_CHAT_DESTINATION && page.isActive(location))?.id,
  })
  useLayoutEffect(() => {
    if (aiPage !== undefined) updateSidebarPreference({ mode: 'ask' })
  }, [aiPage])
}

/** The navigation column of the main window. */
export function WorkspaceNavigation() {
  useSidebarModeOfPage()
  const { isMobile, openMobile, setOpenMobile } = useSidebar()
  const { navigationOverlayOpen, setNavigationOverlayOpen } = useFrameLayout()
  const { mode } = useStore(sidebarPreference)
  const overlay = isMobile ? openMobile : navigationOverlayOpen
  const setOverlay = isMobile ? setOpenMobile : setNavigationOverlayOpen

  const closeTimer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(closeTimer.current), [])
  const onItemClick = useCallback(() => {
    clearTimeout(closeTimer.current)
    if (overlay) closeTimer.current = setTimeout(() => setOverlay(false), CLOSE_AFTER_CLICK_MS)
  }, [overlay, setOverlay])

  function closeOverlay(): void {
    setOverlay(false)
    if (!isMobile) updateSidebarPreference({ collapsed: true })
  }

  // This component renders on every frame of a drag; the rows need not.
  const body = useMemo(() => <WorkspaceSidebarBody mode={mode} onItemClick={onItemClick} />, [mode, onItemClick])

  return (
    <NavigationFrame
      overlay={overlay}
      onDismiss={() => setOverlay(false)}
      rail={
        <Suspense>
          <SidebarRail mode={mode} />
        </Suspense>
      }
      header={
        <>
          <SidebarHeader onItemClick={onItemClick} onClose={overlay ? closeOverlay : undefined} />
          <SidebarModeTabs mode={mode} onSelect={(next) => updateSidebarPreference({ mode: next })} />
        </>
      }
      footer={<AccountButton onItemClick={onItemClick} />}
    >
      {body}
    </NavigationFrame>
  )
}
