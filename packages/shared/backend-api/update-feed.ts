import { z } from 'zod'

/** `RELEASES.json` below the update address, in the host updater's own format: no envelope. */
const updateFeedSchema = z.object({
  currentRelease: z.string(),
  releases: z.array(
    z.object({
      version: z.string(),
      updateTo: z.object({
        version: z.string(),
        name: z.string(),
        url: z.string(),
        notes: z.string(),
        pub_date: z.string(),
      }),
    }),
  ),
})
export type UpdateFeed = z.infer<typeof updateFeedSchema>
