const pullers = new Set<() => void>()

export const syncTrigger = {
  /** With `forcePull`, refetches the notes, topics and chats on screen now. Without it the socket's signals suffice. */
  trigger({ forcePull }: { forcePull: boolean }): void {
    if (forcePull) for (const pull of pullers) pull()
  },
}

export function onForcePull(pull: () => void): () => void {
  pullers.add(pull)
  return () => {
    pullers.delete(pull)
  }
}
