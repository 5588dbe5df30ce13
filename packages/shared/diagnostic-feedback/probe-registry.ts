/*
 * Keeps named probes and asks them together for values that go into a report. Each probe runs
 * under its own time limit, and its outcome, whether a value, a delay or a failure, is turned into
 * a JSON tree, so one bad probe does not cost the others their answers.
 */
import { runWithBoundedTimeout } from './bounded-run'
import { type FeedbackScene, resolveFeedbackScene } from './feedback-terms'
import { resolveDiagnosticErrorName } from './recent-fault-ring'
import { cloneDiagnosticSnapshotTree, type JsonTree } from './snapshot-tree'

const DEFAULT_PROBE_TIMEOUT_MS = 800

interface DiagnosticProbe {
  readonly id: string
  /** Gives one value for the report, at once or as a promise. */
  collect(context: { readonly scene: FeedbackScene }): unknown
}

export interface DiagnosticProbeRegistry {
  registerDiagnosticProbe(probe: DiagnosticProbe): () => void
  /** Asks all probes at once. One that fails or is late gives a record that says so. */
  collectDiagnosticProbes(options?: { timeoutMs?: number; scene?: unknown }): Promise<Record<string, JsonTree>>
}

function collectProbe(probe: DiagnosticProbe, scene: FeedbackScene, timeoutMs: number): Promise<JsonTree> {
  return runWithBoundedTimeout<unknown, JsonTree>({
    task: () => probe.collect({ scene }),
    timeoutMs,
    mapValue: (value) => cloneDiagnosticSnapshotTree(value),
    onTimeout: () => ({ __probeStatus: 'timed-out', errorName: 'TimeoutError' }),
    onError: (error) => ({ __probeStatus: 'failed', errorName: resolveDiagnosticErrorName(error) }),
  })
}

export function createDiagnosticProbeRegistry(): DiagnosticProbeRegistry {
  const probes = new Map<string, DiagnosticProbe>()

  return {
    registerDiagnosticProbe(probe) {
      const id = probe.id.trim()
      if (id === '') return () => {}
      // A later probe with the same trimmed id replaces the earlier one and keeps its place in the
      // order.
      probes.set(id, probe)
      return () => {
        // The comparison keeps the remover of a replaced probe from deleting its successor.
        if (probes.get(id) === probe) probes.delete(id)
      }
    },
    async collectDiagnosticProbes({ timeoutMs, scene } = {}) {
      // A budget of 2.9 becomes 2, and 0 or less becomes 1; a missing or infinite one gives the
      // default.
      const budgetMs = Number.isFinite(timeoutMs)
        ? Math.max(1, Math.floor(timeoutMs as number))
        : DEFAULT_PROBE_TIMEOUT_MS
      // The list is copied here, so a probe registered during the wait is not asked. All start
      // before the first is awaited, so the waits overlap instead of adding up.
      const results = [...probes].map(
        async ([id, probe]): Promise<[string, JsonTree]> => [
          id,
          await collectProbe(probe, resolveFeedbackScene(scene), budgetMs),
        ],
      )
      return Object.fromEntries(await Promise.all(results))
    },
  }
}

/**
 * The methods use no `this`, so they can be taken off the registry; all importers of these two
 * share one set of probes.
 */
export const { registerDiagnosticProbe, collectDiagnosticProbes } = createDiagnosticProbeRegistry()
