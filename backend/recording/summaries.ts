import type { Account } from '../account/account-store'
import type { BackendServices } from '../area'
import { ModelFailure } from '../model/model-failure'
import { writeSummary } from '../notes/describe-text'
import type { NoteChanges } from '../notes/note-changes'
import { nameSpeakers, speakerNamesOf } from '../notes/note-text'
import type { StoredAudio, StoredNote } from '../notes/stored-note'
import { joinTexts } from '../recogniser/join-texts'

interface Unsummarised {
  readonly account: Account
  readonly note: StoredNote
  readonly audio: StoredAudio
  readonly text: string
  readonly time: number
}

/** Between two attempts at a model that fails. One that is missing can be looked for at any time. */
const PAUSE_MS = 300_000
/** After the last change to a note, before a corrected transcript is summarised again. */
const QUIET_MS = 60_000

/**
 * Has the language model summarise transcribed recordings, the latest first. What found no model, or was interrupted,
 * has its turn later.
 */
export function createSummaries({ store, model }: BackendServices, changes: NoteChanges) {
  const stop = new AbortController()
  /** The model could make nothing of these. The next start tries again. */
  const givenUp = new Set<string>()
  let isRunning = false
  let nextAttemptMs = 0

  function findNext(): Unsummarised | undefined {
    const found = [...store.all()].flatMap((account) =>
      Object.values(account.data.notes).flatMap((note) =>
        note.memos.flatMap(({ audio, editTime: time }): Unsummarised[] => {
          const { text, summary, isSummaryOld } = audio ?? {}
          // A change that seems to come has been dated by a clock that was ahead.
          const isQuiet = Math.abs(Date.now() - note.updateTime) >= QUIET_MS
          const isDue = isSummaryOld ? isQuiet : summary === undefined
          const isWaiting = text && isDue && !note.isTrashed && !givenUp.has(text)
          return audio && isWaiting ? [{ account, note, audio, text, time }] : []
        }),
      ),
    )
    return found.sort((a, b) => b.time - a.time)[0]
  }

  async function goOn(): Promise<void> {
    if (isRunning) return
    isRunning = true
    try {
      for (let next = findNext(); next !== undefined && !stop.signal.aborted; next = findNext()) {
        const { account, note, audio, text } = next
        const readSpoken = () => joinTexts(nameSpeakers(audio, speakerNamesOf(account))) || audio.text || ''
        const spoken = readSpoken()
        const summary = await writeSummary({ write: model.writeInBackground }, spoken, stop.signal).catch((error) => {
          if (!(error instanceof ModelFailure) || error.problem !== 'unusable') throw error
          givenUp.add(text)
        })
        if (summary === undefined || readSpoken() !== spoken) continue
        Object.assign(audio, { summary, isSummaryOld: undefined })
        changes.announce(account, note)
        store.save()
      }
    } catch (error) {
      if (stop.signal.aborted) return
      // A `ModelFailure` has been reported.
      if (!(error instanceof ModelFailure)) console.error(error)
      else if (error.problem === 'missing') return
      nextAttemptMs = performance.now() + PAUSE_MS
    } finally {
      isRunning = false
    }
  }

  return {
    goOn,
    tick: () => void (performance.now() >= nextAttemptMs && goOn()),
    close: () => stop.abort(),
  }
}
