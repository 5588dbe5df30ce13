/*
 * Connects `loadImage` to React state, so that a component can show an image, its status and a way
 * to retry. The `attempt` object drives it: a new id or source, or a call of `retry`, stores a new
 * attempt, and that reruns the effect. The cleanup aborts the load before it, and updates for an
 * attempt that is no longer current are dropped.
 */
import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import * as m from '#renderer/messages/markdown'
import type { FileUrlResolver } from './account-file-urls'
import { type ImageFrame, type ImageOutcome, loadImage } from './load-image'

export type ImageStatus = 'loading' | ImageOutcome['status']

export interface RefreshableImageItem {
  readonly id: string
  readonly src: string
  readonly fileId?: string | null
}

interface Attempt {
  readonly id: string
  readonly source: string
  readonly version: number
  readonly refreshFirst: boolean
}

interface ImageState {
  readonly attempt: Attempt
  readonly src: string
  readonly frame: ImageFrame | null
  readonly status: ImageStatus
}

/** Loads an image. When it does not decode, asks once for a fresh URL and tries again. */
export function useRefreshableImage(item: RefreshableImageItem | null | undefined, resolveUrl?: FileUrlResolver) {
  const { id = '', src = '', fileId } = item ?? {}
  const start = (version: number, frame: ImageFrame | null): ImageState => ({
    attempt: { id, source: src, version, refreshFirst: false },
    src,
    frame,
    status: 'loading',
  })
  const [state, setState] = useState(() => start(0, null))
  const { attempt } = state
  // Setting the state during render keeps the old image from being shown for a new item. The frame
  // survives a new source for the same id, but not a new id.
  if (attempt.id !== id || attempt.source !== src)
    setState(start(attempt.version + 1, attempt.id === id ? state.frame : null))

  // As an effect event this reads the latest `resolveUrl` and `fileId` without depending on them,
  // so a new function from the parent does not restart the load.
  const run = useEffectEvent((started: Attempt, signal: AbortSignal) => {
    // A 'ready' outcome brings a frame, a failed one just a status, so merging a failure leaves an
    // earlier frame in place.
    const update = (change: Partial<ImageState>) => {
      if (!signal.aborted) setState((last) => (last.attempt === started ? { ...last, ...change } : last))
    }
    void loadImage({
      src: started.source,
      refresh: resolveUrl && fileId ? () => resolveUrl(fileId, signal, true) : undefined,
      refreshFirst: started.refreshFirst,
      signal,
      onFreshUrl: (freshUrl) => update({ src: freshUrl }),
    }).then(update)
  })

  useEffect(() => {
    if (attempt.id === '') return
    const controller = new AbortController()
    run(attempt, controller.signal)
    return () => controller.abort()
  }, [attempt])

  // The retry asks for a fresh URL first where that is possible, as the known one has been tried
  // already.
  const retry = useCallback(() => {
    setState((last) => ({
      ...last,
      attempt: { ...last.attempt, version: last.attempt.version + 1, refreshFirst: true },
      status: 'loading',
    }))
  }, [])

  return { frame: state.frame, src: state.src, version: attempt.version, status: state.status, retry }
}

export function imageStatusMessage(status: ImageStatus): string {
  if (status === 'loading') return m.markdownImageLoading()
  return status === 'refresh-failed' ? m.markdownImageRefreshFailed() : m.markdownImageLoadFailed()
}
