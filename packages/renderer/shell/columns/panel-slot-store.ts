import type { ReactNode } from 'react'

type Render = () => ReactNode

export type PanelSlotStore = ReturnType<typeof createPanelSlotStore>

/** Holds the panels' render functions apart from the registry, so that new content re-renders only the panel. */
export function createPanelSlotStore() {
  const slots = new Map<string, { registrantId: string; render: Render }>()
  const listeners = new Map<string, Set<() => void>>()

  function notify(panelId: string): void {
    for (const listener of [...(listeners.get(panelId) ?? [])]) listener()
  }

  return {
    get: (panelId: string): Render | null => slots.get(panelId)?.render ?? null,

    set(panelId: string, render: Render, registrantId = panelId): void {
      const slot = slots.get(panelId)
      if (slot?.render === render && slot.registrantId === registrantId) return
      slots.set(panelId, { registrantId, render })
      notify(panelId)
    },

    remove(panelId: string, registrantId = panelId): void {
      if (slots.get(panelId)?.registrantId !== registrantId) return
      slots.delete(panelId)
      notify(panelId)
    },

    subscribe(panelId: string, listener: () => void): () => void {
      const ofPanel = listeners.get(panelId) ?? new Set()
      listeners.set(panelId, ofPanel.add(listener))
      return () => {
        if (ofPanel.delete(listener) && ofPanel.size === 0) listeners.delete(panelId)
      }
    },
  }
}
