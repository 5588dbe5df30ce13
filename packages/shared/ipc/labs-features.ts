import { z } from 'zod'
import { platformChannels } from './channels'
import { request } from './contract'

/** The experimental features that a user may turn on. */
export const LABS_FEATURES = ['ring', 'directOutput'] as const

export type LabsFeature = (typeof LABS_FEATURES)[number]

const labsSnapshotSchema = z.record(z.enum(LABS_FEATURES), z.boolean())

export type LabsSnapshot = Readonly<z.infer<typeof labsSnapshotSchema>>

export const labsFeaturesRequests = {
  [platformChannels.labsFeatures.set]: request({
    args: [
      z.enum(LABS_FEATURES, { error: ({ input }) => `Invalid labs feature: ${input}` }),
      z.boolean({ error: ({ input }) => `Invalid labs feature flag: ${input}` }),
    ],
    reply: labsSnapshotSchema,
  }),
}

export interface LabsFeaturesPushes {
  [platformChannels.labsFeatures.changed]: LabsSnapshot
}

export interface LabsFeaturesReads {
  [platformChannels.labsFeatures.getSync]: LabsSnapshot
}
