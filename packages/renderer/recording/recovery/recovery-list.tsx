import { AnimatePresence, motion } from 'motion/react'
import { useId } from 'react'
import { formatDurationLabel } from '#renderer/data/notes/formats'
import { formatBytes } from '#renderer/foundation/browser/format'
import { recoveryBackup, recoveryTitle } from '#renderer/messages/recording-recovery'
import { fadeRiseHidden } from '#renderer/ui/motion/presets'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { type RecoveryEntry, recoveryEntryKey } from './recovery-entry'
import { RecoveryPlayerTray } from './recovery-player-tray'
import { RecoveryRowActions } from './recovery-row-actions'
import { STACKED_WHEN_NARROW, useRecoverySurface } from './recovery-surface'
import { describeEntry } from './recovery-texts'

const ROW_DELAY_SECONDS = 0.035
/** The rows after this one start together with it. */
const LAST_DELAYED_ROW = 5

export function RecoveryList() {
  const { recordings } = useRecoverySurface().snapshot
  if (recordings.length === 0) return null
  return (
    <ul data-slot="recovery-list" aria-label={recoveryTitle()} className="divide-y divide-border">
      {recordings.map((entry, index) => (
        <RecoveryRow key={recoveryEntryKey(entry)} entry={entry} index={index} />
      ))}
    </ul>
  )
}

function RecoveryRow({ entry, index }: { entry: RecoveryEntry; index: number }) {
  const { snapshot, isEntering, playbackFailed } = useRecoverySurface()
  const reducedMotion = usePrefersReducedMotion()
  const headingId = useId()
  const { heading, time } = describeEntry(entry)
  const url = snapshot.preview?.key === recoveryEntryKey(entry) ? snapshot.preview.url : null
  const delay = Math.min(index, LAST_DELAYED_ROW) * ROW_DELAY_SECONDS
  return (
    <motion.li
      data-slot="recovery-group"
      data-entering={isEntering || undefined}
      initial={isEntering && !reducedMotion && fadeRiseHidden}
      animate={{ opacity: 1, y: 0 }}
      transition={{ duration: 0.18, delay: isEntering ? delay : 0 }}
      className="py-3"
    >
      <div className={`flex items-center justify-between gap-4 ${STACKED_WHEN_NARROW}`}>
        <div className="max-w-full min-w-0">
          <div className="flex items-center gap-2">
            <h3 id={headingId} title={heading} className="truncate text-row font-medium">
              {heading}
            </h3>
            {entry.backup !== null && (
              <span className="shrink-0 rounded-full bg-foreground/6 px-[7px] py-px text-2xs font-medium text-muted-foreground">
                {recoveryBackup()}
              </span>
            )}
          </div>
          <RecoveryRowMeta entry={entry} time={time} />
        </div>
        <RecoveryRowActions entry={entry} headingId={headingId} />
      </div>
      <AnimatePresence initial={false}>
        {url !== null && (
          <RecoveryPlayerTray key={url} src={url} onError={() => playbackFailed(entry, new Error('Playback failed'))} />
        )}
      </AnimatePresence>
    </motion.li>
  )
}

function RecoveryRowMeta({ entry, time }: { entry: RecoveryEntry; time: string }) {
  const { createdAt, durationMs, byteLength } = entry
  const dot = <span aria-hidden="true">·</span>
  return (
    <p className="flex flex-wrap gap-x-1.5 text-xs/4.5 text-muted-foreground">
      {createdAt > 0 && (
        <>
          <time dateTime={new Date(createdAt).toISOString()}>{time}</time>
          {dot}
        </>
      )}
      {durationMs !== null && (
        <>
          <span>{formatDurationLabel(durationMs / 1000)}</span>
          {dot}
        </>
      )}
      <span>{formatBytes(byteLength)}</span>
    </p>
  )
}
