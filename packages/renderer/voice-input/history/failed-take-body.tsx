import { AnimatePresence, motion } from 'motion/react'
import { useRef } from 'react'
import { voiceHistorySelection } from '#renderer/messages/voice-input-history'
import { voiceHudTranscribing } from '#renderer/messages/voice-input-hud'
import { usePrefersReducedMotion } from '#renderer/ui/motion/reduced-motion'
import { Progress } from '#renderer/ui/progress'
import { useShake } from '../shake'
import { transcriptionFailureText } from '../transcription-failure-text'
import './failed-take-body.css'
import { ExpandableText } from './expandable-text'
import type { EntryRetry } from './history-retries'
import type { HistoryEntry } from './history-rows'
import { InlineAudio } from './inline-audio'

interface FailedTakeBodyProps {
  readonly entry: HistoryEntry
  readonly retry: EntryRetry
}

function Transcribing() {
  return (
    <div className="flex h-7 max-w-90 items-center gap-2.5 text-xs text-muted-foreground">
      <Progress
        value={null}
        aria-label={voiceHudTranscribing()}
        className="indeterminate-progress **:data-[slot=progress-indicator]:bg-info"
      />
      <span className="shrink-0">{voiceHudTranscribing()}</span>
    </div>
  )
}

/** A take without a text: its recording, and how the latest try went. */
export function FailedTakeBody({ entry, retry }: FailedTakeBodyProps) {
  const { id, audioAsset, selectedText, transcriptionFailure } = entry
  const reducedMotion = usePrefersReducedMotion()
  const block = useRef<HTMLDivElement>(null)
  useShake(block, retry.shakeTick)
  const blurred = reducedMotion ? { opacity: 0 } : { opacity: 0, filter: 'blur(2px)' }
  // Whoever reads this has signed in again.
  const reason = transcriptionFailure?.reason === 'auth' ? 'generic' : transcriptionFailure?.reason
  const message = retry.feedback?.() ?? (reason ? transcriptionFailureText(reason, transcriptionFailure?.code) : null)

  return (
    <div ref={block} className="col-start-2">
      <AnimatePresence initial={false} mode="wait">
        {retry.isRetrying ? (
          <motion.div
            key="retrying"
            initial={blurred}
            animate={reducedMotion ? { opacity: 1 } : { opacity: 1, filter: 'blur(0px)' }}
            exit={{ ...blurred, transition: { duration: 0.12 } }}
          >
            <Transcribing />
          </motion.div>
        ) : (
          <motion.div
            key="failed"
            className="flex flex-col gap-2"
            initial={{ opacity: 0 }}
            animate={{ opacity: 1 }}
            exit={{ opacity: 0, transition: { duration: 0.1 } }}
          >
            {audioAsset && <InlineAudio entryId={id} durationMs={audioAsset.durationMs} />}
            {selectedText && (
              <ExpandableText
                entryId={id}
                section="failed_selected_text"
                lines={1}
                prefix={voiceHistorySelection()}
                text={selectedText}
                className="text-sm text-muted-foreground"
              />
            )}
            {message !== null && (
              <p role="status" className="text-xs text-muted-foreground">
                {message}
              </p>
            )}
          </motion.div>
        )}
      </AnimatePresence>
    </div>
  )
}
