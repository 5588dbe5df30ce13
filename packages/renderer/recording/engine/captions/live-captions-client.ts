import { connect, pauseStream } from './caption-connection'
import { cancelRetry, dropStream, offerAudio } from './caption-feed'
import {
  type CaptionLink,
  type Captions,
  commitSegments,
  createCaptionsState,
  type LiveCaptionsOptions,
  persistCaptions,
  setStatus,
  updateView,
} from './captions-state'

export type LiveCaptionsClient = ReturnType<typeof createLiveCaptionsClient>

/** The stream is paused only after the last audio has reached it. Whatever is still missing wakes the client again. */
async function pauseAfterDrain(captions: Captions, link: CaptionLink): Promise<void> {
  await captions.options.awaitPauseDrain()
  const isDrained = link.ready !== null && captions.backpressureSinceMs === null
  if (captions.link === link && captions.options.read().paused && isDrained) pauseStream(captions, link)
}

function followLanguages(captions: Captions, link: CaptionLink): void {
  const { language, translateTo } = captions.options.read()
  if (link.ready === null || link.pausing !== null) return
  const isSameLanguage = link.parameters.language === language
  if (isSameLanguage && link.parameters.translateTo === translateTo) return
  if (isSameLanguage && link.stream.setTranslate(translateTo)) link.parameters = { ...link.parameters, translateTo }
  else pauseStream(captions, link)
}

function reconcile(captions: Captions): void {
  const { link, options } = captions
  const { capturing, paused, sealed, online, translateTo } = options.read()
  commitSegments(captions)
  if (capturing) updateView(captions, { translateTarget: translateTo })

  if (!capturing || !online) {
    cancelRetry(captions)
    dropStream(captions, online ? 'interrupted' : 'offline')
    const idleStatus = capturing ? 'unavailable' : 'waiting'
    setStatus(captions, sealed ? 'stopped' : idleStatus)
  } else if (paused) {
    setStatus(captions, 'paused')
    if (link !== null) pauseAfterDrain(captions, link).catch(options.onError)
  } else if (link !== null) {
    followLanguages(captions, link)
    setStatus(captions, link.ready ? 'active' : 'connecting')
  } else if (captions.isBlocked || captions.retryTimer !== null) {
    setStatus(captions, captions.isBlocked ? 'blocked' : 'unavailable')
  } else {
    connect(captions)
  }
  persistCaptions(captions)
}

/** Streams one recording to the backend's recogniser, and keeps its captions and what they missed in the manifest. */
export function createLiveCaptionsClient(options: LiveCaptionsOptions) {
  const captions = createCaptionsState(options, wake)
  let isWakeScheduled = false

  /** Looks at the recording again. `force` also ends a block or a wait before the next attempt. */
  function wake(force = false): void {
    if (force) {
      Object.assign(captions, { isBlocked: false, attempts: 0, rotationTimesMs: [] })
      cancelRetry(captions)
    }
    if (isWakeScheduled) return
    isWakeScheduled = true
    // Wakes come from inside the engine's own notifications, which must not be re-entered.
    queueMicrotask(() => {
      isWakeScheduled = false
      reconcile(captions)
    })
  }

  return {
    wake,
    audio: ({ startSample, data }: { startSample: number; data: Uint8Array }) =>
      offerAudio(captions, startSample, data),
    view: () => captions.view,
  }
}
