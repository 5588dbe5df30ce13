import { useLocation } from '@tanstack/react-router'
import { type ReactNode, useCallback, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { isWritingIn } from '#renderer/foundation/browser/page-situation'
import { useStore } from '#renderer/foundation/browser/use-store'
import { useIsDesktop, useIsMacDesktop } from '#renderer/foundation/platform/platform-env'
import { workspaceWidthTracking } from '../workspace-width'
import {
  PREVIEW_WIDTH_ID,
  panelWidths,
  sidebarPreference,
  storePanelWidth,
  updateSidebarPreference,
} from './column-preferences'
import { MOBILE_BELOW_WIDTH, PREVIEW } from './column-sizes'
import type { ColumnName, WorkspaceContent } from './layout-columns'
import {
  type ColumnDrag,
  type FrameState,
  type FrozenWidths,
  freezeWidths,
  layoutWithOverrides,
} from './layout-with-overrides'
import { usePageSideContent } from './page-content'
import { usePanelRegistry } from './panel-registry'
import { usePreviewState } from './preview-claim'
import { ContentRegistrarContext, WorkspaceLayoutContext, type WorkspaceLayoutRecord } from './workspace-layout'

interface WorkspaceLayoutProviderProps {
  navigationEnabled: boolean
  children: ReactNode
}

export function WorkspaceLayoutProvider({ navigationEnabled, children }: WorkspaceLayoutProviderProps) {
  const [declared, register] = useDeclaredContent()
  return (
    <ContentRegistrarContext value={register}>
      <WorkspaceLayoutContext value={useLayoutRecord(navigationEnabled, declared)}>{children}</WorkspaceLayoutContext>
    </ContentRegistrarContext>
  )
}

/** The content of the component that declared one last. */
function useDeclaredContent() {
  const [contents, setContents] = useState<ReadonlyMap<string, WorkspaceContent>>(new Map())
  const register = useCallback((id: string, content: WorkspaceContent | null) => {
    setContents((current) => {
      if (content !== null) return new Map(current).set(id, content)
      const rest = new Map(current)
      return rest.delete(id) ? rest : current
    })
  }, [])
  return [[...contents.values()].at(-1), register] as const
}

const NAVIGATION_AREA = '#workspace-navigation'
const PAGE_AREA = '[data-workspace-main]'
/** What the narrow layout builds anew: the sidebar, a side panel, and the note beside its list. */
const REBUILT_AREAS = `${NAVIGATION_AREA}, [data-panel-side], [data-pane]`

const isNarrowWidth = (width: number) => width < MOBILE_BELOW_WIDTH

/** Calls back with the width of the element that the result is given: when it changes, and once on each page. */
function useWidthObserver(onWidth: (width: number) => void) {
  const [element, setElement] = useState<HTMLElement | null>(null)
  // Another note beside the same list is no other page.
  const page = useLocation({
    select: ({ pathname, search }) => JSON.stringify([pathname, { ...search, selected: undefined }]),
  })
  const measure = useEffectEvent(() => {
    // A frame that is hidden while a route loads measures 0.
    if (element?.clientWidth) onWidth(element.clientWidth)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new observer reports the width at once
  useLayoutEffect(() => {
    if (element === null) return
    const observer = new ResizeObserver(() => measure())
    observer.observe(element)
    return () => observer.disconnect()
  }, [element, page])
  return setElement
}

function useLayoutRecord(navigationEnabled: boolean, declared: WorkspaceContent | undefined): WorkspaceLayoutRecord {
  const [viewportWidth, setViewportWidth] = useState(window.innerWidth)
  const [isNarrow, setIsNarrow] = useState(isNarrowWidth(window.innerWidth))
  const isDesktop = useIsDesktop()
  const nativeControls = useIsMacDesktop()
  const { collapsed, width } = useStore(sidebarPreference)
  const storedPreviewWidth = useStore(panelWidths)[PREVIEW_WIDTH_ID]
  const { isOpen: isPreviewOpen, close: closePreview } = usePreviewState()
  const { hidePanel } = usePanelRegistry()
  const hiddenPanel = useRef<{ roomyWidth: number; show(): void }>(undefined)
  const [priority, setResizePriority] = useState<ColumnName>('navigation')
  const [drag, setDrag] = useState<ColumnDrag | null>(null)
  const [pairedSideWidth, setPairedSideWidth] = useState<number | null>(null)
  const [frozen, setFrozen] = useState<FrozenWidths | null>(null)
  const [navigationOverlayOpen, setNavigationOverlayOpen] = useState(false)
  const [listBrowsing, setListBrowsing] = useState(false)
  const isMobile = !isDesktop && isNarrow
  const pageContent = usePageSideContent(isMobile)
  const content = declared ?? pageContent

  const frame = useMemo<FrameState>(
    () => ({
      isDesktop,
      nativeControls,
      viewportWidth,
      isNarrow,
      navigation: { enabled: navigationEnabled, collapsed, width },
      priority,
      preview: isPreviewOpen ? { storedWidth: storedPreviewWidth } : null,
      drag,
      pairedSideWidth,
      frozen,
    }),
    [
      isDesktop,
      nativeControls,
      viewportWidth,
      isNarrow,
      navigationEnabled,
      collapsed,
      width,
      priority,
      isPreviewOpen,
      storedPreviewWidth,
      drag,
      pairedSideWidth,
      frozen,
    ],
  )

  // Whoever writes while the window changes its width keeps the text and the caret.
  const setWorkspaceElement = useWidthObserver((width) => {
    const nextIsNarrow = isWritingIn(REBUILT_AREAS) ? isNarrow : isNarrowWidth(width)
    setViewportWidth(width)
    setIsNarrow(nextIsNarrow)
    if (isWritingIn(NAVIGATION_AREA)) setNavigationOverlayOpen(true)
    if (hiddenPanel.current && width >= hiddenPanel.current.roomyWidth) hiddenPanel.current.show()
    if (width === viewportWidth || !isWritingIn(PAGE_AREA)) return
    // What has no room beside the page any more would cover it.
    const { layout } = layoutWithOverrides(content, { ...frame, viewportWidth: width, isNarrow: nextIsNarrow })
    if (layout?.sidePresentation === 'overlay' || (!isDesktop && nextIsNarrow)) {
      const show = hidePanel()
      if (show) hiddenPanel.current = { roomyWidth: viewportWidth, show }
    }
    if (layout?.preview?.presentation === 'drawer') closePreview()
  })

  const record = useMemo((): WorkspaceLayoutRecord => {
    const { layout, width: navigationWidth, mode, chrome, header } = layoutWithOverrides(content, frame)
    const start = { navigationWidth, sideWidth: layout?.sideWidth ?? 0, previewWidth: layout?.preview?.width ?? 0 }

    function storePreviewWidth(previewWidth: number, sideWidth: number | null): void {
      setResizePriority('preview')
      storePanelWidth(PREVIEW_WIDTH_ID, previewWidth)
      setPairedSideWidth(sideWidth)
      setFrozen((last) => last && { ...last, preview: undefined })
      setDrag(null)
    }

    return {
      layout,
      content,
      availableWidth: frame.viewportWidth,
      isNarrow: frame.isNarrow,
      isMobile: !frame.isDesktop && frame.isNarrow,
      header,
      navigationEnabled: frame.navigation.enabled,
      navigationMode: mode,
      navigationWidth,
      navigationChrome: chrome,
      navigationOverlayOpen,
      setNavigationOverlayOpen,
      setNavigationOpen(open) {
        const trial = { ...frame, drag: null, navigation: { ...frame.navigation, collapsed: false } }
        updateSidebarPreference({ collapsed: !open })
        setNavigationOverlayOpen(open && layoutWithOverrides(content, trial).mode !== 'expanded')
      },
      listBrowsing,
      setListBrowsing,
      isResizing: frame.drag !== null || (content.kind === 'home' && content.list?.resizing === true),
      resizingColumn: frame.drag?.column ?? null,
      previewLiveWidth: frame.drag?.column === 'preview' ? frame.drag.liveWidth : null,
      startColumnResize(column) {
        if (column === 'side') setPairedSideWidth(null)
        setFrozen(freezeWidths(layout, frame.viewportWidth, column))
        setDrag({ column, liveWidth: null, start })
      },
      setLiveWidth: (liveWidth) => setDrag((current) => current && { ...current, liveWidth }),
      cancelColumnResize: () => setDrag(null),
      setResizePriority,
      commitPreviewResize(released) {
        const liveWidth = Math.max(released, PREVIEW.MIN_WIDTH)
        const lastDrag: ColumnDrag = { column: 'preview', liveWidth, start: frame.drag?.start ?? start }
        const trial = layoutWithOverrides(content, { ...frame, drag: lastDrag }).layout
        storePreviewWidth(trial?.preview?.width || liveWidth, trial?.sideWidth || null)
      },
      resetPreviewWidth(defaultWidth) {
        setFrozen(null)
        storePreviewWidth(defaultWidth, null)
      },
      evictColumnPreview() {
        if (layout?.preview?.presentation === 'column') closePreview()
      },
      setWorkspaceElement,
    }
  }, [content, frame, navigationOverlayOpen, listBrowsing, closePreview, setWorkspaceElement])

  // Frozen widths end with the preview, and when the user chooses another width for the navigation or the list.
  const choices = [isPreviewOpen, collapsed, width, content.kind === 'home' && content.list?.width].join()
  const [lastChoices, setLastChoices] = useState(choices)
  if (choices !== lastChoices) {
    setLastChoices(choices)
    setFrozen(null)
  }

  // An overlay ends once its column has room again.
  if (navigationOverlayOpen && (record.navigationMode === 'expanded' || isMobile)) setNavigationOverlayOpen(false)
  if (listBrowsing && (content.kind !== 'home' || record.layout?.listWidth !== 0)) setListBrowsing(false)

  useLayoutEffect(() => {
    workspaceWidthTracking.set(record.isResizing)
    return () => workspaceWidthTracking.set(false)
  }, [record.isResizing])

  return record
}
