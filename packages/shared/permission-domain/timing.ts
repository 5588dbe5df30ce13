export const TIMING = {
  // The system renews its own copy of the trust only after it has told of the change: read at once, it gives the old one.
  accessibilityNoticeSettleMs: 150,
} as const
