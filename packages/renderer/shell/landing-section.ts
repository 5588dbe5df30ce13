import { createStoredSetting } from '#renderer/foundation/stored-setting'

export const LANDING_SECTIONS = ['/ai', '/boards'] as const

/** The main section that the user was in last, for screens that lead back to it. */
export const landingSection = createStoredSetting<(typeof LANDING_SECTIONS)[number]>({
  key: 'tessaloom.landing.section',
  parse: (stored) => LANDING_SECTIONS.find((section) => section === stored),
  fallback: '/ai',
})
