/*
 * Runs one captcha from loading a picture to handing over its token. The reducer holds the current
 * step, and an effect reacts to each new state: it makes the backend call that the step needs,
 * waits out the notice of a wrong answer, or reports the token. The result comes back as an event,
 * which leads to the next state. The puzzle itself only reports a finished drag.
 */
import { useEffect, useReducer, useRef } from 'react'
import { toApiErrorCopy } from '#renderer/foundation/errors/api-error-copy'
import { ControlIconChevronRight } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/captcha'
import { uiRetry } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Skeleton } from '#renderer/ui/skeleton'
import { type CaptchaEvent, type CaptchaState, captchaReducer } from './captcha-reducer'
import {
  type CaptchaChallenge,
  type CaptchaSubmission,
  CaptchaWrongAnswerError,
  generateCaptcha,
  verifyCaptcha,
} from './captcha-repo'
import { useSliderTrack } from './use-slider-track'

/**
 * Counts wrong answers. The fourth gives 4 < 5 and another picture; the fifth gives 5 and ends in
 * the exhausted state, which offers no retry button.
 */
const MAX_ATTEMPTS = 5
// Long enough to read why another picture comes.
const FAILURE_SHOWN_MS = 1200

export function CaptchaChallengeView({ onSolved }: { onSolved: (captchaToken: string) => void }) {
  const [state, dispatch] = useReducer(captchaReducer, { kind: 'loading', attempts: 0 })

  // Runs again for each new state object, and also when onSolved changes. The callback should
  // therefore keep its identity between renders; a new one during loading or verifying would send
  // the request a second time.
  useEffect(() => {
    if (state.kind === 'success') onSolved(state.token)
    if (state.kind === 'failed') {
      // The count travels with the event, because the loading state that follows is built from the
      // event alone. Clearing the timer keeps a closed view from asking for another picture.
      const retry = setTimeout(() => dispatch({ type: 'retry', attempts: state.attempts }), FAILURE_SHOWN_MS)
      return () => clearTimeout(retry)
    }
    // A reply may arrive after the state has moved on or the view is gone. The cleanup clears this
    // flag, so that such a late event is dropped.
    let isCurrent = true
    void requestNext(state).then((event) => {
      if (isCurrent && event !== null) dispatch(event)
    })
    return () => {
      isCurrent = false
    }
  }, [state, onSolved])

  if (state.kind === 'error' || state.kind === 'exhausted') {
    return (
      <div className="flex flex-col items-start gap-3 text-row">
        <p role="alert">{state.kind === 'error' ? state.message : m.captchaExhausted()}</p>
        {state.kind === 'error' && (
          <Button onClick={() => dispatch({ type: 'retry', attempts: 0 })}>{uiRetry()}</Button>
        )}
      </div>
    )
  }
  // Loading and success carry no challenge, so both show the placeholder.
  if (!('challenge' in state)) return <Skeleton className="h-48 w-full" />
  // The key mounts a new puzzle for each challenge, which resets the slider and moves focus to its
  // handle. Ready, verifying and failed share one challenge, so the piece stays where the user
  // left it while the answer is checked.
  return (
    <CaptchaPuzzle
      key={state.challenge.captchaKey}
      challenge={state.challenge}
      isWaiting={state.kind !== 'ready'}
      isWrong={state.kind === 'failed'}
      onComplete={(submission) => dispatch({ type: 'submit', submission })}
    />
  )
}

/** Makes the backend call that the state waits for; null when it waits for the user. */
async function requestNext(state: CaptchaState): Promise<CaptchaEvent | null> {
  try {
    if (state.kind === 'loading') {
      return { type: 'loaded', challenge: await generateCaptcha(), attempts: state.attempts }
    }
    if (state.kind !== 'verifying') return null
    return { type: 'verified', token: await verifyCaptcha(state.challenge, state.submission) }
  } catch (error) {
    // Only a wrong answer uses up an attempt. Other failures, such as a lost connection, go to the
    // error state below, whose button starts again with the count at 0.
    if (error instanceof CaptchaWrongAnswerError && state.kind === 'verifying') {
      const attempts = state.attempts + 1
      return attempts < MAX_ATTEMPTS ? { type: 'wrong', attempts } : { type: 'exhaust' }
    }
    return { type: 'error', message: toApiErrorCopy(error)?.message ?? '' }
  }
}

interface CaptchaPuzzleProps {
  readonly challenge: CaptchaChallenge
  readonly isWaiting: boolean
  readonly isWrong: boolean
  readonly onComplete: (submission: CaptchaSubmission) => void
}

function CaptchaPuzzle({ challenge, isWaiting, isWrong, onComplete }: CaptchaPuzzleProps) {
  const { bgImage, sliderImage, bgSize, sliderSize } = challenge
  // The furthest position at which the piece is still wholly inside the picture: a picture 300
  // wide and a piece 60 wide give 240. The slider's aria-valuemax uses the same limit.
  const maxLeft = bgSize.w - sliderSize.w
  // The slider is disabled in every state but ready, so an answer cannot be changed while it is
  // being checked.
  const { left, handlers } = useSliderTrack({ maxLeft, disabled: isWaiting, onComplete })
  const handle = useRef<HTMLDivElement>(null)
  // A picture comes later than its dialog, and each new one takes the place of the last.
  useEffect(() => handle.current?.focus(), [])

  return (
    <div className="mx-auto flex flex-col gap-3" style={{ width: bgSize.w }} aria-busy={isWaiting}>
      <div className="relative overflow-hidden rounded-lg" style={{ height: bgSize.h }}>
        <img src={bgImage} alt="" draggable={false} />
        <img src={sliderImage} alt="" draggable={false} className="absolute top-0" style={{ left }} />
      </div>
      <div className="relative h-10 rounded-lg bg-muted">
        <div
          ref={handle}
          role="slider"
          tabIndex={0}
          aria-label={m.captchaTitle()}
          aria-valuemin={0}
          aria-valuemax={maxLeft}
          aria-valuenow={left}
          aria-disabled={isWaiting}
          className="absolute grid h-10 cursor-grab touch-none place-items-center rounded-lg bg-primary text-primary-foreground outline-ring focus-visible:outline-2 focus-visible:outline-offset-2 aria-disabled:opacity-50"
          style={{ left, width: sliderSize.w }}
          {...handlers}
        >
          <ControlIconChevronRight />
        </div>
      </div>
      <p role="status" className="min-h-5 text-row text-destructive">
        {isWrong && m.captchaWrong()}
      </p>
    </div>
  )
}
