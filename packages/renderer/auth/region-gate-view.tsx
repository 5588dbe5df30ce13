import { useEffect, useId, useRef } from 'react'
import * as m from '#renderer/messages/sign-in'
import { TessaLoomWordmarkLogo } from '#renderer/ui/wordmark'
import type { RegionGate } from './region-gate'
import { SignInButton } from './sign-in-button'

export function RegionGateView({ gate }: { gate: RegionGate }) {
  const isAsking = gate.status === 'confirmation'
  return (
    <div
      aria-busy={!isAsking}
      className="flex flex-1 flex-col items-center justify-center gap-9 transition-opacity duration-250 motion-safe:starting:opacity-0"
    >
      <TessaLoomWordmarkLogo className="h-8 w-auto" />
      {isAsking && <RegionQuestion gate={gate} />}
    </div>
  )
}

function RegionQuestion({ gate }: { gate: RegionGate }) {
  const questionId = useId()
  const question = useRef<HTMLHeadingElement>(null)
  useEffect(() => question.current?.focus(), [])
  return (
    <section aria-labelledby={questionId} className="flex w-80 flex-col gap-6 text-center">
      <h1 ref={question} id={questionId} tabIndex={-1} className="text-lg font-medium text-balance outline-none">
        {m.signInRegionQuestion()}
      </h1>
      <div className="flex flex-col gap-2.5">
        <SignInButton label={m.signInRegionInternational()} onClick={gate.continueInternational} />
        <SignInButton variant="primary" label={m.signInRegionMainland()} onClick={gate.goDomestic} />
      </div>
    </section>
  )
}
