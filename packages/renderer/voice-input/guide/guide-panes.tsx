import type { RefObject } from 'react'
import { useLocale } from '#renderer/messages/locale'
import { settingsVocabulary } from '#renderer/messages/settings'
import { findTranscriptionLanguage } from '#renderer/messages/transcription-languages'
import { uiRetry } from '#renderer/messages/ui'
import * as m from '#renderer/messages/voice-input-guide'
import {
  vocabularyAutomatic,
  voiceSettingsOff,
  voiceSettingsStopped,
  voiceSettingsTurnOn,
} from '#renderer/messages/voice-input-settings'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'
import { resolveDictationLanguage } from '#shared/voice-input-domain/dictation-language'
import type { VoiceInputSettingsSnapshot } from '#shared/voice-input-domain/voice-input-settings'
import { ShortcutCaptureFeedbackNotice } from '../settings/shortcuts/feedback-notice'
import { startVoiceKeyboard } from '../settings/voice-keyboard-actions'
import { useVoiceInputListenerDiagnostics } from '../snapshot/listener-diagnostics'
import { CuePanel } from './cue-panel'
import { askCue, dictCue, rewriteCue } from './cues'
import type { GuideStep, VoiceGuideEvent, VoiceGuideState } from './guide-state'
import { KeyStep } from './key-step'
import { PermissionStep } from './permission-step'
import { PracticeBox } from './practice-box'
import { GuideProbeStage } from './probe-stage'

const TITLES: Readonly<Record<GuideStep, () => string>> = {
  perm: m.guidePermTitle,
  key: m.guideKeyTitle,
  dict: m.guideDictTitle,
  rewrite: m.guideRewriteTitle,
  ask: m.guideAskTitle,
}

const CUES = { dict: dictCue, rewrite: rewriteCue, ask: askCue } as const

interface PaneProps {
  readonly state: VoiceGuideState
  readonly settings: VoiceInputSettingsSnapshot
  readonly dispatch: (event: VoiceGuideEvent) => void
}

function chordOf(step: GuideStep, { dictationShortcut, assistantShortcut }: VoiceInputSettingsSnapshot) {
  return (step === 'ask' && assistantShortcut) || dictationShortcut
}

/** Each step moves the focus off the forward button, which the Space of a chord would otherwise press. */
function takeFocus(heading: HTMLElement | null): void {
  heading?.focus()
}

function GuideProgress({ state: { flow, step } }: Pick<PaneProps, 'state'>) {
  const index = flow.indexOf(step)
  return (
    <div role="img" aria-label={m.guideProgress({ step: index + 1, steps: flow.length })} className="flex gap-1">
      {flow.map((each, position) => (
        <span
          key={each}
          className={`h-1 w-7 rounded-full transition-colors duration-panel ${position <= index ? 'bg-primary' : 'bg-foreground/12'}`}
        />
      ))}
    </div>
  )
}

/** No key does anything while the voice keyboard is off or has stopped. */
function NotRunningNotice({ enabled }: { enabled: boolean }) {
  const { runtimeFailure } = useVoiceInputListenerDiagnostics()
  if (enabled && runtimeFailure === null) return null
  const action = { label: enabled ? uiRetry() : voiceSettingsTurnOn(), onClick: () => void startVoiceKeyboard() }
  const message = enabled ? voiceSettingsStopped() : voiceSettingsOff()
  return <ShortcutCaptureFeedbackNotice notice={{ tone: 'warning', message, action }} />
}

/** Speech in another language comes out as nonsense, and a beginner would not know why. */
function ExpectedLanguage({ chosen }: { chosen: string }) {
  const { locale } = useLocale()
  const code = resolveDictationLanguage(chosen, locale)
  const language = findTranscriptionLanguage(code)?.nativeName ?? vocabularyAutomatic()
  return (
    <p className="mt-auto text-xs text-muted-foreground">
      {m.guideDictLanguage({ language, section: settingsVocabulary() })}
    </p>
  )
}

/** The left pane: what to do. */
export function GuideInstructions({
  state,
  settings,
  snapshot,
  dispatch,
}: PaneProps & { snapshot: PermissionSnapshot }) {
  const { step } = state
  const chord = chordOf(step, settings)
  return (
    <>
      {!state.permOnly && <GuideProgress state={state} />}
      <h1 key={step} ref={takeFocus} tabIndex={-1} className="font-serif text-2xl font-semibold outline-none">
        {TITLES[step]()}
      </h1>
      {step !== 'perm' && <NotRunningNotice enabled={settings.enabled} />}
      {step === 'perm' && <PermissionStep state={state} snapshot={snapshot} chord={chord} />}
      {step === 'key' && <KeyStep state={state} slots={settings} dispatch={dispatch} />}
      {step !== 'perm' && step !== 'key' && <CuePanel cue={CUES[step](state, chord)} />}
      {step === 'dict' && <ExpectedLanguage chosen={settings.sttLanguage} />}
    </>
  )
}

/** The right pane: where it happens. */
export function GuideStage({
  state,
  settings,
  box,
  dispatch,
}: PaneProps & { box: RefObject<HTMLTextAreaElement | null> }) {
  const { step, phase } = state
  const chord = chordOf(step, settings)
  switch (step) {
    case 'perm':
      return <img src="/assets/permission/ime-hero.png" alt="" width="176" height="176" />
    case 'key':
      return <GuideProbeStage shortcut={chord} phase={phase} />
    case 'dict':
    case 'rewrite':
      return <PracticeBox key={step} state={state} chord={chord} box={box} dispatch={dispatch} />
    case 'ask': {
      const isAnswered = phase === 'card' || phase === 'done'
      const caption = isAnswered ? m.guideAskCaptionDone() : m.guideAskCaption()
      return (
        <GuideProbeStage shortcut={chord} phase={isAnswered ? 'done' : phase} showFnHint={false} caption={caption} />
      )
    }
  }
}
