/*
 * Connects the translation run to the memo's audio and gives the control and the transcript what
 * they show. A run saves pending corrections first, then streams the translation into the reducer,
 * and finally reads the note again to confirm what was stored. Each run owns an AbortController,
 * and starting another, stopping or unmounting aborts it, after which it may no longer touch the
 * state. Outside an open run the sentences come from the stored audio, and an unfinished stored
 * translation is offered for completion.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { pageTransport } from '#renderer/data/notes/request-event-stream'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { addRendererBreadcrumb } from '#renderer/foundation/telemetry/renderer-reporter'
import { translationNeedsSaves } from '#renderer/messages/audio-workspace'
import { toastApi } from '#renderer/ui/toast-api'
import type { MemoAudioAccess } from '../memo-audio-access'
import { readEditableAudio } from '../read-editable-audio'
import { storedTranslationsOf } from '../transcript/revision-store'
import type { TranscriptRevisions } from '../transcript/use-transcript-revisions'
import {
  isSameLanguage,
  type MemoTranslationEvent,
  type MemoTranslationTransport,
  requestMemoTranslation,
} from './request-memo-translation'
import {
  describeTranslationStatus,
  findUnfinishedTranslation,
  type MemoTranslationAction,
  type MemoTranslationState,
  reduceMemoTranslation,
  startMemoTranslation,
} from './translation-state'

export type MemoTranslation = ReturnType<typeof useMemoTranslation>

const log: MemoTranslationTransport['log'] = (message, data, level) =>
  addRendererBreadcrumb('memo-translation', message, data, level)

/** The backend keeps one translation per transcript. It is shown until the user hides it or asks for another. */
export function useMemoTranslation(memo: MemoAudioAccess, revisions: TranscriptRevisions, writable: boolean) {
  const { audio } = revisions
  const [state, setState] = useState<MemoTranslationState>()
  const [isHidden, setHidden] = useState(false)
  const running = useRef<AbortController>(null)
  // Without this a run would go on after the workspace is closed.
  useEffect(() => () => running.current?.abort(), [])

  const storedLanguage = audio.translatedSentences[0]?.language ?? null
  // A finished run steps aside, so that the stored sentences are shown and later corrections to
  // them are visible.
  const openRun = state?.status === 'done' ? undefined : state
  const isBusy = state?.status === 'running' || state?.status === 'confirming'
  // What the backend has stored can be corrected; what was only received cannot.
  const showsStored = openRun === undefined || (!isBusy && isSameLanguage(storedLanguage, openRun.language))
  const sentences = showsStored ? audio.translatedSentences : openRun.sentences
  const unfinished = useMemo(() => findUnfinishedTranslation(audio), [audio])
  // An unfinished stored translation is derived on render and never put into `state`. It would be
  // pointless to offer it to someone who cannot translate or has hidden it.
  const shownRun = openRun ?? (writable && !isHidden ? unfinished : undefined)

  // Aborts the run before it, so at most one can write to the state. `current` follows the reducer
  // outside React, because `state` in this closure stays at the value of its own render.
  function beginRun(initial: MemoTranslationState) {
    running.current?.abort()
    running.current = new AbortController()
    const { signal } = running.current
    let current = initial
    setState(initial)
    const dispatch = (action: MemoTranslationAction) => {
      current = reduceMemoTranslation(current, action)
      // A run that was replaced still reduces its own copy but must not overwrite the state of its
      // successor.
      if (!signal.aborted) setState(current)
      return current
    }
    return { signal, dispatch }
  }

  async function confirm({ signal, dispatch }: ReturnType<typeof beginRun>): Promise<void> {
    // A failed read turns into null, which settles as unconfirmed instead of rejecting.
    const stored = await readEditableAudio(memo).catch(() => null)
    // The run may have been replaced during the read; its result must then reach neither the cache
    // nor the revisions.
    if (signal.aborted) return
    if (stored !== null) {
      memo.cache(storedTranslationsOf(stored))
      // Handed over before the settle, because a settled run shows the stored sentences and not
      // its own.
      revisions.acceptStoredTranslations(storedTranslationsOf(stored))
    }
    dispatch({ type: 'settle', audio: stored })
  }

  async function translate(language: string): Promise<void> {
    // Begun before the flush, so the status line reacts at once and an earlier run is stopped
    // before anything is saved.
    const run = beginRun(startMemoTranslation(audio, language))
    const { signal, dispatch } = run
    // The backend translates the corrected text, and overwrites the stored translation.
    if (!(await revisions.flush())) {
      toastApi.error(translationNeedsSaves())
      // Nothing was requested, so the run is dropped without a failure, unless another has taken
      // its place meanwhile.
      if (!signal.aborted) setState(undefined)
      return
    }
    // Turns true with the first accepted event, be it `started` or `batch`. The reducer needs it
    // to judge whether a refused run may have stored something.
    let serverStarted = false
    const { token, noteId, memoId } = memo.target
    const onEvent = (event: MemoTranslationEvent) => {
      serverStarted = true
      dispatch({ type: 'receive', event })
    }
    const source = { id: memoId, type: 'memo' } as const
    const outcome = await requestMemoTranslation(
      { token, noteId, source, language, signal, onEvent },
      { ...pageTransport(), log },
    )
    // Whoever aborted has already set the state that should be shown.
    if (outcome.status === 'aborted') return
    // A lost connection is left to the status line and its retry. Refusals are also shown as a
    // toast and reported.
    if (outcome.status === 'failed' && outcome.reason !== 'transport') {
      showApiErrorToast(outcome.error)
      memo.report(outcome.error, 'memo-translate')
    }
    // Takes the new status from `dispatch`, since `state` here still belongs to the render in
    // which the run began.
    const { status } = dispatch(
      outcome.status === 'completed'
        ? { type: 'complete', result: outcome.data, audio }
        : { type: 'fail', reason: outcome.reason, serverStarted },
    )
    if (status === 'confirming') await confirm(run)
  }

  function stop(): void {
    running.current?.abort()
    setState(undefined)
  }

  return {
    /** The language whose translation is shown or asked for. */
    language: isHidden ? null : (openRun?.language ?? storedLanguage),
    storedLanguage,
    sentences,
    isShown: !isHidden && sentences.length > 0,
    showsStored,
    canTranslate: writable,
    status: describeTranslationStatus(shownRun),

    /** Choosing this language would overwrite a translation, which the user may have corrected. */
    wouldReplace: (language: string) =>
      audio.translatedSentences.length > 0 &&
      !isSameLanguage(storedLanguage, language) &&
      !isSameLanguage(openRun?.language ?? null, language),

    /** Null shows the original only. */
    choose(language: string | null): void {
      // Set before the early return, so choosing the language of a busy run again reveals it
      // without restarting it.
      setHidden(language === null)
      if (language !== null && isBusy && isSameLanguage(state.language, language)) return
      const run = language === null ? undefined : startMemoTranslation(audio, language)
      // Only a gap starts a request: with 2 of 2 sentences already stored in this language, stop()
      // merely clears the run and the stored text appears. Read-only audio takes that path too.
      if (writable && run && run.translated < run.total) void translate(run.language)
      else stop()
    },

    retry(): void {
      // Here only the read failed, so the note is read again and nothing is translated anew. The
      // spread keeps the completion that the settle will judge by.
      if (state?.status === 'unconfirmed') void confirm(beginRun({ ...state, status: 'confirming' }))
      else if (shownRun !== undefined) void translate(shownRun.language)
    },
  }
}
