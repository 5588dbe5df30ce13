import { useEffect } from 'react'
import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { useStore } from '#renderer/foundation/browser/use-store'

export type MathTypesetter = (latex: string, display: boolean) => string

/** Null until a formula has been needed and the typesetter has arrived. */
export const mathTypesetterStore = createExternalStore<MathTypesetter | null>(null)

let isRequested = false

export function loadMathTypesetter(): void {
  if (isRequested) return
  isRequested = true
  import('./typeset-math').then(
    ({ typesetMath }) => mathTypesetterStore.set(typesetMath),
    // Formulas keep showing their source, and the next one tries again.
    () => {
      isRequested = false
    },
  )
}

export function useMathTypesetter(): MathTypesetter | null {
  useEffect(loadMathTypesetter, [])
  return useStore(mathTypesetterStore)
}
