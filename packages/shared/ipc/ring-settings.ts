/** The search parameters of the settings page that point at the ring. */
export const RING_SETTINGS_TARGET = { section: 'voice-keyboard', highlight: 'ring' } as const

export const RING_SETTINGS_ROUTE = `/settings?section=${RING_SETTINGS_TARGET.section}&highlight=${RING_SETTINGS_TARGET.highlight}`

export function isRingSettingsTarget(search: { readonly section?: unknown; readonly highlight?: unknown }): boolean {
  return search.section === RING_SETTINGS_TARGET.section && search.highlight === RING_SETTINGS_TARGET.highlight
}
