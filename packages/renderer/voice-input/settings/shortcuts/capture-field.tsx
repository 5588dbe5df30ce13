/*
 * Renders one button that shows a slot's chord and both starts and cancels its capture. What it
 * displays follows from the phase in the session's state, and it keeps no state itself. Clicks,
 * Escape and loss of focus are handed to the session, whose next state then changes the button's
 * look and labels.
 */
import { type KeyboardEvent, useId } from 'react'
import {
  voiceSettingsChangeTip,
  voiceSettingsPressKeys,
  voiceSettingsUnset,
} from '#renderer/messages/voice-input-settings'
import { ShortcutKeyCaps } from '../../key-caps'
import type { ShortcutCaptureSession } from './use-capture-sessions'

/**
 * The data-capturing styles match on the attribute being present. The button therefore passes
 * undefined instead of false, which React would write out as "false" and which would match as
 * well.
 */
const TRIGGER = [
  '-me-1.25 flex min-h-8 items-center justify-end gap-2 rounded-md border border-transparent px-1 text-xs',
  'outline-ring transition-[background-color,box-shadow,scale] duration-press focus-visible:outline-2',
  'enabled:data-[state=idle]:hover:bg-foreground/5 motion-safe:enabled:data-[state=idle]:active:scale-97',
  'data-capturing:me-0 data-capturing:min-w-40 data-capturing:justify-center data-capturing:border-primary',
  'data-capturing:ring-3 data-capturing:ring-primary/18 data-capturing:outline-none',
].join(' ')

interface ShortcutCaptureFieldProps {
  readonly session: ShortcutCaptureSession
  readonly isCaptureReady: boolean
  /**
   * First part of the accessible name: the button lists its own id in aria-labelledby, which
   * resolves to this label, followed by the element with valueId.
   */
  readonly changeLabel: string
  /** Names the chord after the label. */
  readonly valueId: string
}

/** Shows a slot's chord; pressed, it listens for a new one. */
export function ShortcutCaptureField({ session, isCaptureReady, changeLabel, valueId }: ShortcutCaptureFieldProps) {
  const id = useId()
  const { uiState } = session
  const isCapturing = uiState.phase === 'capturing'
  // A saving button is marked aria-disabled rather than disabled, so it can keep the focus. The
  // reducer refuses a new start in this phase.
  const isSaving = uiState.phase === 'saving'
  // The new chord is shown while its save runs. If the save fails, the stored one comes back.
  const shortcut = isSaving ? uiState.pendingShortcut : session.shortcut

  // The order matters: a capture hides the stored chord, and an empty preview falls back to the
  // prompt to press keys.
  function renderContent() {
    if (isCapturing && uiState.previewKeys.length > 0)
      return <ShortcutKeyCaps keys={uiState.previewKeys} tone="preview" />
    if (isCapturing) {
      return (
        <>
          <span className="size-1.5 animate-pulse rounded-full bg-primary motion-reduce:animate-none" />
          <span className="text-muted-foreground">{voiceSettingsPressKeys()}</span>
        </>
      )
    }
    if (shortcut !== null)
      return <ShortcutKeyCaps keys={shortcut.keys} tone={isSaving || isCaptureReady ? 'saved' : 'disabled'} />
    return (
      <span className={`px-1 ${isCaptureReady ? 'text-muted-foreground' : 'text-subtle-foreground'}`}>
        {voiceSettingsUnset()}
      </span>
    )
  }

  // Suppressing repeats keeps a held Enter from starting a capture and then cancelling it. Tab
  // keeps its default, so the focus can move on, and the blur is passed to the session.
  function handleKeyDown(event: KeyboardEvent): void {
    // Where the key listener lets the chord's keys through to the page, its Space would press this button.
    if (event.repeat || (isCapturing && event.key !== 'Tab')) event.preventDefault()
    if (!isCapturing || event.key !== 'Escape') return
    // During a capture, Escape ends just the capture and does not reach handlers further up, such
    // as those of a surrounding dialog.
    event.stopPropagation()
    session.cancelCapture()
  }

  return (
    <>
      <button
        ref={session.triggerRef}
        type="button"
        data-slot="shortcut-capture-trigger"
        data-state={uiState.phase}
        data-capturing={isCapturing || undefined}
        data-unset={(!isCapturing && shortcut === null) || undefined}
        id={id}
        aria-label={changeLabel}
        aria-labelledby={`${id} ${valueId}`}
        aria-pressed={isCapturing}
        aria-busy={isSaving}
        aria-disabled={isSaving || undefined}
        disabled={!isCaptureReady}
        title={uiState.phase === 'idle' && isCaptureReady ? voiceSettingsChangeTip() : undefined}
        className={TRIGGER}
        onClick={isCapturing ? session.cancelCapture : session.startCapture}
        onKeyDown={handleKeyDown}
        onBlur={(event) => session.handleTriggerBlur(event.relatedTarget)}
      >
        {renderContent()}
      </button>
      <output className="sr-only">{isCapturing && voiceSettingsPressKeys()}</output>
    </>
  )
}
