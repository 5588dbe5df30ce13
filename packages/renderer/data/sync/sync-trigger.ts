import { createListeners } from '#shared/state/listeners'

const pullers = createListeners()

export const syncTrigger = {
  /** With `forcePull`, refetches the notes, topics and chats on screen now. Without it the socket's signals suffice. */
  trigger({ forcePull }: { forcePull: boolean }): void {
    if (forcePull) pullers.emit()
  },
}

export const onForcePull = pullers.add
