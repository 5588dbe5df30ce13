import { useCallback, useEffect, useState } from 'react'
import { isEscapeOwnedElsewhere } from '#renderer/ui/escape-ownership'
import { changeScreen } from '#renderer/ui/motion/change-screen'
import type { MarkerDraftController } from '../markers/marker-drafts'
import type { RecordingNotice } from '../notices/notice-catalogue'

export type RecordingPanel = 'captions' | 'markers' | 'notice'
type ContentPanel = 'captions' | 'markers' | null

/** What the user did with the present notice. It is forgotten when that notice goes. */
interface NoticeChoice {
  readonly notice: string
  readonly mode: 'drawer' | 'collapsed'
}

export type RecordingPanels = ReturnType<typeof useRecordingPanels>

function useFullscreen(isAllowed: boolean) {
  const [isOn, setOn] = useState(false)
  if (isOn && !isAllowed) setOn(false)

  const toggle = useCallback(() => changeScreen(() => setOn((last) => !last)), [])

  useEffect(() => {
    if (!isOn) return
    function onKeyDown(event: KeyboardEvent): void {
      if (event.key !== 'Escape' || event.defaultPrevented || isEscapeOwnedElsewhere()) return
      event.preventDefault()
      toggle()
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [isOn, toggle])
  return [isOn, toggle] as const
}

/** Which panel the capsule shows, and whether the notice is open above it. */
export function useRecordingPanels(drafts: MarkerDraftController | null, aboveNotice: RecordingNotice | null) {
  const [content, setContent] = useState<ContentPanel>('captions')
  const [choice, setChoice] = useState<NoticeChoice | null>(null)
  const [panelHeight, setPanelHeight] = useState<number | null>(null)
  // A microphone that is being reconnected and one that is lost for good differ in the variant only.
  const notice = aboveNotice && `${aboveNotice.id}:${aboveNotice.variant}`
  if (choice !== null && choice.notice !== notice) setChoice(null)
  const panel: RecordingPanel | null = choice?.mode === 'drawer' ? 'notice' : content
  const [fullscreen, toggleFullscreen] = useFullscreen(panel === 'captions')

  useEffect(() => {
    if (panel !== 'markers') return
    return () => {
      drafts?.discardCandidate()
      drafts?.flushDrafts()
    }
  }, [panel, drafts])

  const showContent = useCallback((next: ContentPanel) => {
    setContent(next)
    setChoice((last) => last && { ...last, mode: 'collapsed' })
  }, [])
  const choose = (mode: NoticeChoice['mode']) => setChoice(notice ? { notice, mode } : null)

  return {
    panel,
    panelHeight,
    setPanelHeight,
    fullscreen,
    toggleFullscreen,
    sheetOpen: aboveNotice?.autoOpen === true && choice === null,
    openNotice: () => choose('drawer'),
    collapseNotice: () => choose('collapsed'),
    toggleCaptions: () => showContent(panel === 'captions' ? null : 'captions'),
    toggleMarkers(): void {
      if (panel !== 'markers') drafts?.captureMoment()
      showContent(panel === 'markers' ? null : 'markers')
    },
    // Stable, because every caption row gets it.
    markMoment: useCallback(
      (timestampSec: number) => {
        if (drafts?.openMoment(timestampSec)) showContent('markers')
      },
      [drafts, showContent],
    ),
  }
}
