/** The running jobs of pages, each with its own abort signal. */
export interface JobTable<Owner> {
  /** Returns null when the id is in use. An aborted job keeps its id until its runner releases it. */
  register(taskId: string, owner: Owner): AbortSignal | null
  release(taskId: string): void
  /** Returns false only for another owner's job. An unknown job counts as finished. */
  abort(taskId: string, owner?: Owner): boolean
  abortOwner(owner: Owner): void
  abortAll(): void
}

export function createJobTable<Owner>({ singleJobPerOwner = false } = {}): JobTable<Owner> {
  const jobs = new Map<string, { readonly owner: Owner; readonly controller: AbortController }>()
  const jobsOf = (owner: Owner) => [...jobs.values()].filter((job) => job.owner === owner)

  return {
    register(taskId, owner) {
      if (jobs.has(taskId) || (singleJobPerOwner && jobsOf(owner).length > 0)) return null
      const controller = new AbortController()
      jobs.set(taskId, { owner, controller })
      return controller.signal
    },
    release: (taskId) => void jobs.delete(taskId),
    abort(taskId, owner) {
      const job = jobs.get(taskId)
      if (job !== undefined && owner !== undefined && job.owner !== owner) return false
      job?.controller.abort()
      return true
    },
    abortOwner(owner) {
      for (const job of jobsOf(owner)) job.controller.abort()
    },
    abortAll() {
      for (const job of jobs.values()) job.controller.abort()
    },
  }
}
