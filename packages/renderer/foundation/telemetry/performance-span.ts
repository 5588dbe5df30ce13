import { pageCrashClient } from './page-crash-client'

export interface PerformanceSpan {
  setAttribute(name: string, value: string | number | boolean): void
  end(): void
}

/** Measures one piece of work, where measurements are sent at all. It never throws. */
export function startPerformanceSpan({ op, name }: { op: string; name: string }): PerformanceSpan {
  const startTime = Date.now()
  const attributes: Record<string, string | number | boolean> = {}
  return {
    setAttribute(attribute, value) {
      attributes[attribute] = value
    },
    end() {
      const endTime = Date.now()
      pageCrashClient.use(({ startInactiveSpan }) =>
        startInactiveSpan({ op, name, startTime, attributes: { ...attributes } }).end(endTime),
      )
    },
  }
}
