import { type ComponentType, lazy, Suspense } from 'react'
import { reportActionFailure } from './report-action-failure'

const FIRST_DELAY_MS = 2000
const MAX_DELAY_MS = 60_000

async function loadPatiently<Loaded>(load: () => Promise<Loaded>): Promise<Loaded> {
  for (let delayMs = FIRST_DELAY_MS; ; delayMs = Math.min(2 * delayMs, MAX_DELAY_MS)) {
    try {
      return await load()
    } catch (error) {
      if (delayMs === FIRST_DELAY_MS) reportActionFailure(error, 'load-code')
      await new Promise((resolve) => setTimeout(resolve, delayMs))
    }
  }
}

/**
 * A part that the page shows by itself, and that its first frame does not wait for. When its code cannot be loaded, the
 * page goes on without it and keeps trying. What the user opens is a `lazyPiece`.
 */
export function lazyPart<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  const Part = lazy(async () => ({ default: await loadPatiently(load) })) as unknown as ComponentType<Props>
  return (props: Props) => (
    <Suspense>
      <Part {...props} />
    </Suspense>
  )
}
