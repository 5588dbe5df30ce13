export type RingAudioGlue = typeof import('@tessaloom/ring-sdk/glue')

/** Callers share one import. After a failure the next call imports again. */
export function createRingAudioGlueLoader(importGlue: () => Promise<RingAudioGlue>): () => Promise<RingAudioGlue> {
  let loading: Promise<RingAudioGlue> | null = null
  return () => {
    loading ??= importGlue().catch((error: unknown) => {
      loading = null
      throw error
    })
    return loading
  }
}

export const loadRingAudioGlue = createRingAudioGlueLoader(() => import('@tessaloom/ring-sdk/glue'))
