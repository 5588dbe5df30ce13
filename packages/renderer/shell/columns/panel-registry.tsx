import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useId,
  useLayoutEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { aiPanelPreference } from './column-preferences'
import { createPanelRegistry } from './create-panel-registry'
import type { PanelDescriptor, PanelRegistryState } from './panel-registry-reducer'
import { createPanelSlotStore, type PanelSlotStore } from './panel-slot-store'
import { PreviewClaimProvider } from './preview-claim'

export { AI_PANEL_ID, type PanelDescriptor } from './panel-registry-reducer'

type PanelActions = ReturnType<typeof createPanelRegistry>['actions']

export interface PanelRegistry extends PanelActions {
  readonly state: PanelRegistryState
}

const RegistryContext = createContext<PanelRegistry | null>(null)
const SlotsContext = createContext<PanelSlotStore | null>(null)

interface PanelRegistryProviderProps {
  persistAiPreference?: boolean
  children: ReactNode
}

export function PanelRegistryProvider({ persistAiPreference = true, children }: PanelRegistryProviderProps) {
  const [registry] = useState(() => createPanelRegistry(persistAiPreference ? aiPanelPreference : null))
  const [slots] = useState(createPanelSlotStore)
  const { state } = useStore(registry.store)
  const isPanelOpen = useSyncExternalStore(aiPanelPreference.subscribe, registry.isPanelOpen)
  const value = useMemo(
    () => ({ state: { ...state, isPanelOpen }, ...registry.actions }),
    [state, isPanelOpen, registry],
  )
  return (
    <RegistryContext value={value}>
      <SlotsContext value={slots}>
        <PreviewClaimProvider>{children}</PreviewClaimProvider>
      </SlotsContext>
    </RegistryContext>
  )
}

export function usePanelRegistry(): PanelRegistry {
  const registry = useContext(RegistryContext)
  if (registry === null) throw new Error('usePanelRegistry must be used within PanelRegistryProvider')
  return registry
}

/** Shows a side panel while the caller is mounted. Its content renders in the frame, outside the caller's contexts. */
export function useRegisterWorkspacePanel(descriptor: Omit<PanelDescriptor, 'registrantId'> | null): void {
  const { registerPanel, unregisterPanel } = usePanelRegistry()
  const slots = useContext(SlotsContext)
  const registrantId = useId()
  const panelId = descriptor?.panelId
  const render = descriptor?.render
  // Callers pass a new record on every render; the registry only hears of changed values.
  const settings = JSON.stringify(descriptor)

  // biome-ignore lint/correctness/useExhaustiveDependencies: `settings` stands for the descriptor
  useLayoutEffect(() => {
    if (descriptor !== null) registerPanel({ ...descriptor, registrantId })
  }, [settings, registerPanel, registrantId])

  useLayoutEffect(() => {
    if (panelId !== undefined && render !== undefined) slots?.set(panelId, render, registrantId)
  }, [slots, panelId, render, registrantId])

  useLayoutEffect(() => {
    if (panelId === undefined) return
    return () => {
      slots?.remove(panelId, registrantId)
      unregisterPanel(panelId, registrantId)
    }
  }, [slots, panelId, registrantId, unregisterPanel])
}

/** The latest content of a registered panel. */
export function PanelContent({ panel }: { panel: PanelDescriptor }) {
  const slots = useContext(SlotsContext)
  const { panelId } = panel
  const subscribe = useCallback(
    (listener: () => void) => slots?.subscribe(panelId, listener) ?? (() => {}),
    [slots, panelId],
  )
  const render = useSyncExternalStore(subscribe, () => slots?.get(panelId))
  return (render ?? panel.render)?.()
}
