import { useMemo } from 'react'
import { SpokenOnce } from '#renderer/ui/spoken-once'
import { VoiceInputSurfaceFrame } from '../overlay/surface-frame'
import { useVoiceInputSnapshot } from '../snapshot/voice-input-snapshots'
import { createPopupCallbacks } from './popup-callbacks'
import { RESULT_TITLES, VoiceInputResultCard } from './result-card'
import { useResultCardPresentation } from './result-card-presentation'

/** The window with the text that a dictation or a question led to. */
export function VoiceInputPopupPage() {
  const snapshot = useVoiceInputSnapshot()
  const { presentationVersion, revealed = true } = snapshot.popup
  const callbacks = useMemo(() => createPopupCallbacks(presentationVersion), [presentationVersion])
  const presentation = useResultCardPresentation(snapshot.popup)
  const isShown = presentation?.isVisible && revealed
  return (
    <VoiceInputSurfaceFrame surface="popup" snapshot={snapshot} onPresentation={callbacks.onPresentation}>
      <div className="result-stage font-sans">
        {presentation !== null && (
          <VoiceInputResultCard
            key={presentation.appearanceKey}
            presentation={presentation}
            version={presentationVersion}
            isRevealed={revealed}
            callbacks={callbacks}
          />
        )}
      </div>
      {/* The card takes no focus from the program below it. */}
      <SpokenOnce text={isShown ? `${RESULT_TITLES[presentation.titleKind]()}: ${presentation.result.body}` : ''} />
    </VoiceInputSurfaceFrame>
  )
}
