import { sampleGridBytes } from '#shared/recording-domain/storage/pcm-geometry'
import {
  CAPTION_BACKLOG_SAMPLES,
  CAPTION_BACKPRESSURE_LIMIT_MS,
  CAPTION_DRAIN_INTERVAL_MS,
  CAPTION_HEALTHY_MS,
  CAPTION_RETRY_DELAYS_MS,
} from '../limits'
import { type Captions, markHealthy, setStatus } from './captions-state'
import type { GapReason } from './coverage-ledger'

function clearBackpressure(captions: Captions): void {
  if (captions.drainTimer !== null) clearTimeout(captions.drainTimer)
  captions.drainTimer = null
  captions.backpressureSinceMs = null
}

/** Closes the stream. Without a reason the queue is kept for the next one. */
export function dropStream(captions: Captions, reason?: GapReason): void {
  captions.link?.stream.close()
  captions.link = null
  clearBackpressure(captions)
  if (reason) captions.ledger.giveUp(reason)
}

export function cancelRetry(captions: Captions): void {
  if (captions.retryTimer !== null) clearTimeout(captions.retryTimer)
  captions.retryTimer = null
}

/** A paused recording needs no stream, and connects again when it is resumed. */
export function retryLater(captions: Captions): void {
  if (captions.options.read().paused) {
    setStatus(captions, 'paused')
    return
  }
  const delayMs = CAPTION_RETRY_DELAYS_MS[Math.min(captions.attempts, CAPTION_RETRY_DELAYS_MS.length - 1)]
  captions.attempts += 1
  cancelRetry(captions)
  captions.retryTimer = setTimeout(() => {
    captions.retryTimer = null
    captions.wake()
  }, delayMs)
  setStatus(captions, 'unavailable')
}

function giveUpStream(captions: Captions): void {
  dropStream(captions, 'backpressure')
  retryLater(captions)
}

function waitForStream(captions: Captions): void {
  captions.backpressureSinceMs ??= Date.now()
  if (Date.now() - captions.backpressureSinceMs >= CAPTION_BACKPRESSURE_LIMIT_MS) {
    giveUpStream(captions)
    return
  }
  captions.drainTimer ??= setTimeout(() => {
    captions.drainTimer = null
    flushQueue(captions)
    // A pause waits for the queue to drain.
    if (captions.backpressureSinceMs === null) captions.wake()
  }, CAPTION_DRAIN_INTERVAL_MS)
}

export function flushQueue(captions: Captions): void {
  const { link, ledger } = captions
  if (!link?.ready || link.pausing) return
  for (let chunk = ledger.next(); chunk !== undefined; chunk = ledger.next()) {
    const outcome = link.stream.send(chunk)
    if (outcome === 'backpressure') {
      waitForStream(captions)
      return
    }
    if (outcome === 'closed') break
    ledger.markSent()
    captions.backpressureSinceMs = null
    if (Date.now() - link.ready.atMs >= CAPTION_HEALTHY_MS) markHealthy(captions)
  }
  clearBackpressure(captions)
}

/** Audio waits only for a stream that exists or is about to. Anything else becomes a gap at once. */
export function offerAudio(captions: Captions, startSample: number, data: Uint8Array): void {
  const { link, ledger } = captions
  const { capturing, paused, online, channels } = captions.options.read()
  const chunk = capturing ? ledger.enqueue(startSample, data, sampleGridBytes(channels)) : null
  if (chunk === null) return
  const hasProspect = paused ? link?.pausing === null : !captions.isBlocked && captions.retryTimer === null
  if (!online || !hasProspect) {
    ledger.giveUp(online ? 'asr-unavailable' : 'offline')
    return
  }

  flushQueue(captions)
  if (chunk.endSample - ledger.covered() <= CAPTION_BACKLOG_SAMPLES) return
  if (captions.backpressureSinceMs === null) ledger.giveUp('asr-unavailable')
  else giveUpStream(captions)
}
