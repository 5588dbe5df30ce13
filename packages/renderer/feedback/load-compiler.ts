import { withinBudget } from '#shared/async/within-budget'

/** Loads a module once for all callers. A load that failed or took too long is forgotten, so that the next call tries again. */
export function createModuleLoader<Module>(load: () => Promise<Module>, timeoutMs: number): () => Promise<Module> {
  let current: Promise<Module> | null = null

  async function attempt(): Promise<Module> {
    const outcome = await withinBudget(load(), timeoutMs)
    if (outcome.kind === 'completed') return outcome.value
    throw outcome.kind === 'failed'
      ? outcome.error
      : new DOMException('The module did not load in time', 'TimeoutError')
  }

  return () => {
    if (current === null) {
      const started = attempt()
      current = started
      started.catch(() => {
        if (current === started) current = null
      })
    }
    return current
  }
}
