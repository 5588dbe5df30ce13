import { motion } from 'motion/react'
import { FeedbackButton } from '#renderer/feedback/feedback-entries'
import { recoveryEmpty, recoverySignedOut, recoveryUnreadable } from '#renderer/messages/recording-recovery'
import { uiLoading, uiRetry } from '#renderer/messages/ui'
import { SettingsDivider } from '#renderer/shell/settings-parts/rows'
import { Button } from '#renderer/ui/button'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { Skeleton } from '#renderer/ui/skeleton'
import type { FeedbackTrigger } from '#shared/diagnostic-feedback/feedback-terms'
import type { RecoveryError } from './recovery-snapshot'
import { STACKED_WHEN_NARROW, useRecoverySurface } from './recovery-surface'
import { describeFailure } from './recovery-texts'

const FEEDBACK: FeedbackTrigger = {
  scene: 'recording',
  entryPoint: 'recording-recovery',
  defaultTag: 'save_or_transcribe',
}

const PLACEHOLDERS = [
  { title: 'w-40', meta: 'w-52', delay: 0 },
  { title: 'w-28', meta: 'w-44', delay: 60 },
  { title: 'w-36', meta: 'w-48', delay: 120 },
]

function RecoverySkeletonRow({ title, meta, delay }: (typeof PLACEHOLDERS)[number]) {
  const after = (ms: number) => ({ animationDelay: `${delay + ms}ms` })
  return (
    <div className="flex min-h-15 items-center justify-between gap-4">
      <div className="flex flex-col gap-2">
        <Skeleton className={`h-3.5 ${title}`} style={after(0)} />
        <Skeleton className={`h-3 ${meta}`} style={after(30)} />
      </div>
      <Skeleton className="h-6 w-24" style={after(20)} />
    </div>
  )
}

/** What stands in place of the list, or above it after a failure. */
export function RecoveryStatusRegion() {
  const { signedIn, loading, error, recordings } = useRecoverySurface().snapshot
  if (loading && recordings.length === 0) {
    return (
      <div role="status">
        <span className="sr-only">{uiLoading()}</span>
        <div aria-hidden="true">
          {PLACEHOLDERS.map((placeholder) => (
            <RecoverySkeletonRow key={placeholder.delay} {...placeholder} />
          ))}
        </div>
      </div>
    )
  }
  if (error !== null) return <RecoveryErrorRow error={error} />
  if (!signedIn && !loading) return <RecoveryNotice>{recoverySignedOut()}</RecoveryNotice>
  return loading || recordings.length > 0 ? null : <RecoveryNotice>{recoveryEmpty()}</RecoveryNotice>
}

function RecoveryNotice({ children }: { children: string }) {
  return (
    <p className="mx-auto max-w-[42ch] py-10 text-center text-row text-balance text-muted-foreground">{children}</p>
  )
}

function RecoveryErrorRow({ error }: { error: RecoveryError }) {
  const { snapshot, isBusy, retry } = useRecoverySurface()
  const { text, reason } = describeFailure(error)
  return (
    <>
      <div
        data-slot="recovery-error"
        className={`flex min-h-12 items-center justify-between gap-4 py-2.5 ${STACKED_WHEN_NARROW}`}
      >
        <div role="alert" className="min-w-0 text-row">
          <p className="text-destructive">{text}</p>
          {reason !== null && <p className="text-xs/4.5 text-muted-foreground">{reason}</p>}
        </div>
        <div className="flex shrink-0 items-center gap-1.5">
          <FeedbackButton size="sm" trigger={FEEDBACK} />
          <Button variant="outline" size="sm" aria-disabled={isBusy} onClick={() => void retry()}>
            {uiRetry()}
          </Button>
        </div>
      </div>
      {snapshot.recordings.length > 0 && <SettingsDivider />}
    </>
  )
}

export function UnreadableNotice() {
  const { snapshot, unreadableAction } = useRecoverySurface()
  const reducedMotion = usePrefersReducedMotion()
  const { signedIn, loading, unreadableCount, recordings } = snapshot
  if (!signedIn || loading || unreadableCount === 0) return null
  return (
    <motion.div
      data-slot="recovery-unreadable-notice"
      initial={{ opacity: 0, y: reducedMotion ? 0 : 3 }}
      animate={{ opacity: 1, y: 0 }}
      transition={{ duration: reducedMotion ? 0.14 : 0.16 }}
      className={`flex min-h-12 items-center justify-between gap-4 py-2.5 ${STACKED_WHEN_NARROW} ${recordings.length > 0 ? 'border-border border-t' : ''}`}
    >
      <output className="min-w-0 text-xs/4.5 text-muted-foreground">
        {recoveryUnreadable({ count: String(unreadableCount) })}
      </output>
      <div className="flex shrink-0 items-center gap-1.5">
        <FeedbackButton size="sm" trigger={FEEDBACK} />
        {unreadableAction}
      </div>
    </motion.div>
  )
}
