import { z } from 'zod'
import { platformChannels } from './channels'
import { message } from './contract'

const requestId = z.string().min(1)

/** What a page tells the core about a route that the core asked it to show. */
const deepLinkReceiptSchema = z.union([
  z.object({ requestId, kind: z.literal('received') }),
  z.object({ requestId, kind: z.literal('settled'), status: z.enum(['navigated', 'cancelled', 'failed']) }),
])

export type DeepLinkNavigateReceipt = z.infer<typeof deepLinkReceiptSchema>

export type DeepLinkStatus = 'navigated' | 'cancelled' | 'failed'

export const deepLinkMessages = {
  [platformChannels.deepLink.navigateResult]: message([deepLinkReceiptSchema]),
}

export interface DeepLinkPushes {
  /** A route. The request id of a strict delivery is sent alongside it and handled by the bridge. */
  [platformChannels.deepLink.navigate]: string
}
