/**
 * Turns a promise into one of three outcomes, whichever comes first: its own result, the time
 * limit or an abort. All paths end in `settle`, which clears the timer and the listener. Resolving
 * again has no effect, so a late result is dropped.
 */
export type BudgetOutcome<Value> =
  | { readonly kind: 'completed'; readonly value: Value }
  | { readonly kind: 'timed-out' }
  | { readonly kind: 'failed'; readonly error: unknown }

/** Waits for the operation for a limited time. It never rejects, and does not cancel a late operation. */
export function withinBudget<Value>(
  operation: Promise<Value>,
  budgetMs: number,
  signal?: AbortSignal,
): Promise<BudgetOutcome<Value>> {
  return new Promise((resolve) => {
    const cancel = () => settle({ kind: 'failed', error: signal?.reason })
    const timer = setTimeout(() => settle({ kind: 'timed-out' }), budgetMs)

    function settle(outcome: BudgetOutcome<Value>): void {
      clearTimeout(timer)
      signal?.removeEventListener('abort', cancel)
      resolve(outcome)
    }

    signal?.addEventListener('abort', cancel)
    // A signal that has already aborted fires no event, so it is checked here.
    if (signal?.aborted) cancel()
    operation.then(
      (value) => settle({ kind: 'completed', value }),
      (error: unknown) => settle({ kind: 'failed', error }),
    )
  })
}
