const PAUSE_MS = 50

/** Tries again until the attempt succeeds. Unlike the test runner's own, it also works in benchmarks. */
export async function retry<Result>(attempt: () => Result | Promise<Result>, timeoutMs = 10_000): Promise<Result> {
  const deadline = Date.now() + timeoutMs
  for (;;) {
    try {
      return await attempt()
    } catch (error) {
      if (Date.now() > deadline) throw error
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
    }
  }
}
