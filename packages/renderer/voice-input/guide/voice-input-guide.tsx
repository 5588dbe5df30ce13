import { type RefObject, useEffect, useReducer, useRef } from 'react'
import { getDesktopBridge } from '#renderer/foundation/platform/desktop-bridge'
import { guideRewriteDraft } from '#renderer/messages/voice-input-guide'
import { isVoiceKeyboardPermissionGranted, usePermissionSnapshot } from '#renderer/permission/permission-client'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'
import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'
import { useVoiceHistory } from '../history/voice-history-query'
import { useLoadedVoiceInputSettings } from '../settings/voice-input-settings'
import { useVoiceInputSnapshot } from '../snapshot/voice-input-snapshots'
import { GuideControls } from './guide-controls'
import { GuideInstructions, GuideStage } from './guide-panes'
import { reduceVoiceGuide } from './guide-reducer'
import { createVoiceGuideState } from './guide-state'
import { isSessionRunning, useGuideSessionWatcher } from './session-watcher'
import { UnlockView } from './unlock-view'
import { useGuideFinish } from './use-guide-finish'
import { useGuidePolishTry } from './use-polish-try'

const OWN_ESCAPE = 'textarea, input, [contenteditable], [role="dialog"]'

function useCloseOnEscape(isBlocked: boolean): void {
  useEffect(() => {
    if (isBlocked) return
    function close(event: KeyboardEvent): void {
      if (event.key !== 'Escape' || event.defaultPrevented) return
      if (event.target instanceof Element && event.target.closest(OWN_ESCAPE)) return
      event.preventDefault()
      void getDesktopBridge()?.permissionAccess.dismiss()
    }
    window.addEventListener('keydown', close)
    return () => window.removeEventListener('keydown', close)
  }, [isBlocked])
}

/** Dictated text goes where the focus is, so a click elsewhere in the guide hands it back to the box. */
function useKeepFocusInBox(box: RefObject<HTMLTextAreaElement | null>): void {
  useEffect(() => {
    function refocus({ target }: PointerEvent): void {
      if (target instanceof Element && target.closest('[aria-haspopup], [role="dialog"]')) return
      setTimeout(() => box.current?.focus(), 0)
    }
    window.addEventListener('pointerup', refocus)
    return () => window.removeEventListener('pointerup', refocus)
  }, [box])
}

interface GuideGateProps {
  /** The user asked to practise, whatever they have done before. */
  readonly practice: boolean
  readonly onFinish: () => void
}

interface VoiceInputGuideProps extends GuideGateProps {
  readonly snapshot: PermissionSnapshot
  readonly settings: VoiceInputSettingsSnapshot
  readonly usedBefore: boolean
}

function VoiceInputGuide({ snapshot, settings, practice, usedBefore, onFinish }: VoiceInputGuideProps) {
  const granted = isVoiceKeyboardPermissionGranted(snapshot)
  const [state, dispatch] = useReducer(reduceVoiceGuide, null, () =>
    createVoiceGuideState({
      rewriteAvailable: true,
      askAvailable: settings.assistantShortcut !== null,
      permOnly: !practice && (usedBefore || settings.guideCompleted),
      permissionsGranted: granted,
      initialPolishOn: settings.dictationPostProcessLevel === 2,
      content: { draft: guideRewriteDraft() },
    }),
  )
  const box = useRef<HTMLTextAreaElement>(null)
  const { sessionKind } = useVoiceInputSnapshot()
  const { saveStatus, finish } = useGuideFinish(state, onFinish)
  useGuideSessionWatcher(state, box, dispatch)
  useGuidePolishTry(state, dispatch)
  useKeepFocusInBox(box)
  useCloseOnEscape(saveStatus === 'saving' || state.phase === 'hold' || isSessionRunning(sessionKind))

  const isPermissionStep = state.step === 'perm'
  useEffect(() => {
    if (isPermissionStep) dispatch({ type: 'permissions-changed', granted })
  }, [isPermissionStep, granted])

  return (
    // On a zoomed page, the panes lie one above the other.
    <main className="flex h-dvh bg-card text-card-foreground max-sm:h-[calc(100dvh-4.5rem)] max-sm:flex-col max-sm:overflow-y-auto">
      <div className="app-drag-region fixed inset-x-0 top-0 h-10" />
      {state.unlocked ? (
        <div className="flex flex-1 flex-col items-center justify-center pb-5">
          <UnlockView chord={settings.dictationShortcut} />
        </div>
      ) : (
        <>
          <div className="flex shrink-0 flex-col gap-5 px-9 pt-14 pb-2 max-sm:pb-6 sm:mb-18 sm:w-105 sm:overflow-y-auto">
            <GuideInstructions state={state} settings={settings} snapshot={snapshot} dispatch={dispatch} />
          </div>
          <div className="flex min-w-0 flex-1 items-center justify-center border-border bg-window p-9 max-sm:flex-none max-sm:border-t max-sm:pb-28 sm:border-s">
            <GuideStage state={state} settings={settings} box={box} dispatch={dispatch} />
          </div>
        </>
      )}
      <GuideControls state={state} saveStatus={saveStatus} dispatch={dispatch} onFinish={finish} />
    </main>
  )
}

/** Shows the guide once all that decides its steps is known. */
export function VoiceInputGuideGate(props: GuideGateProps) {
  const snapshot = usePermissionSnapshot()
  const settings = useLoadedVoiceInputSettings()
  const history = useVoiceHistory()
  // After a failed read the query is pending again at each new revision, which must not restart the guide.
  const wasHistoryRead = useRef(false)
  wasHistoryRead.current ||= !history.isPending
  if (snapshot === null || settings === null || !wasHistoryRead.current) return <div className="h-dvh bg-card" />
  return (
    <VoiceInputGuide
      {...props}
      snapshot={snapshot}
      settings={settings}
      usedBefore={(history.data?.entries.length ?? 0) > 0}
    />
  )
}
