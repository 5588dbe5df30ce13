import type { ReactNode } from 'react'
import * as m from '#renderer/messages/sign-in'
import { TessaLoomWordmarkLogo } from '#renderer/ui/wordmark'
import { useRegionGate } from './region-gate'
import { RegionGateView } from './region-gate-view'
import { SignInFooter } from './sign-in-footer'
import { SoundWeave } from './sound-weave'

interface SignInLayoutProps {
  /** The whole brand on the first screen, the name alone where the user has something to do. */
  readonly brand: 'full' | 'name'
  readonly children: ReactNode
}

/** The window of everybody who is not signed in. */
export function SignInLayout({ brand, children }: SignInLayoutProps) {
  const gate = useRegionGate()
  return (
    <main className="flex min-h-dvh flex-col bg-background pb-5 text-foreground">
      <div className="h-12 shrink-0 app-drag-region" />
      {gate.status !== 'allowed' ? (
        <RegionGateView gate={gate} />
      ) : (
        <>
          <div className="flex flex-1 flex-col items-center justify-center [view-transition-name:sign-in-screen]">
            {brand === 'full' ? <Brand /> : <TessaLoomWordmarkLogo className="mb-9 h-8 w-auto" />}
            {children}
          </div>
          <SignInFooter />
        </>
      )}
    </main>
  )
}

function Brand() {
  return (
    <header className="mb-7 flex flex-col items-center transition-[scale] duration-500 ease-out motion-safe:starting:scale-92">
      <SoundWeave className="h-35 w-90" />
      <h1 className="mt-3.5">
        <TessaLoomWordmarkLogo className="h-8 w-auto" />
      </h1>
      <p className="mt-1.5 text-read text-muted-foreground">{m.signInSlogan()}</p>
    </header>
  )
}
