export const TIMING = {
  // The system updates its copy of the trust only after announcing the change: an immediate read gives the old value.
  accessibilityNoticeSettleMs: 150,
} as const
