import { z } from 'zod'
import { createStoredSetting } from '#renderer/foundation/stored-setting'

const REMEMBERED = 100

const seenSchema = z.array(z.object({ userId: z.string(), id: z.string() }))

/** Which user has closed which announcement on this device. */
export const seenAnnouncements = createStoredSetting({
  key: 'tessaloom.whats-new',
  parse: (stored) => seenSchema.safeParse(stored).data,
  fallback: [],
})

export function markAnnouncementSeen(userId: string, id: string): void {
  seenAnnouncements.set([...seenAnnouncements.get().slice(1 - REMEMBERED), { userId, id }])
}
