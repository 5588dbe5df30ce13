const EXPECTED_EXIT_WINDOW_MS = 10_000

export interface ChildExit {
  readonly name?: string
  readonly reason: string
}

const deadlinesByName = new Map<string, number[]>()
const ownedUtilityProcesses = new Set<string>()
let isAppQuitting = false

/** Names a utility process that the application ends itself when it quits. */
export function registerOwnedUtilityProcess(name: string): void {
  ownedUtilityProcesses.add(name)
}

/** Called by whoever is about to end its own child process, so that the exit is not reported as a fault. */
export function expectChildProcessExit(name: string, nowMs = Date.now()): void {
  const deadlines = deadlinesByName.get(name) ?? []
  deadlinesByName.set(name, [...deadlines, nowMs + EXPECTED_EXIT_WINDOW_MS])
}

export function setAppQuitting(isQuitting: boolean): void {
  isAppQuitting = isQuitting
}

/** Consumes the oldest expectation that has not expired. */
function takeExpectation(name: string, nowMs: number): boolean {
  const [oldest, ...rest] = (deadlinesByName.get(name) ?? []).filter((deadline) => deadline >= nowMs)
  if (rest.length > 0) deadlinesByName.set(name, rest)
  else deadlinesByName.delete(name)
  return oldest !== undefined
}

/** Why a child process exit is expected, or null when it is not. */
export function matchExpectedChildExit(
  { name, reason }: ChildExit,
  nowMs = Date.now(),
): 'terminated-by-app' | 'app-quitting' | null {
  if (!name) return null
  const isExpected = takeExpectation(name, nowMs)
  if (reason !== 'killed') return null
  if (isExpected) return 'terminated-by-app'
  return isAppQuitting && ownedUtilityProcesses.has(name) ? 'app-quitting' : null
}
