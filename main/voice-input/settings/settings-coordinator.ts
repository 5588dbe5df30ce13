/*
 * Keeps one cached snapshot of the settings in front of the store and queues the updates so that
 * their saves run in order. An update checks its chords against the cache, takes a number for each
 * switch it sets, puts a switch-off into the cache at once and then queues its commit. The commit
 * loads again, merges the patch, saves, and only then refreshes the cache and runs the later
 * hooks. The cache and the two counters are shared by all updates of one coordinator.
 */
import { createSerialQueue } from '#shared/async/serial-queue'
import type { VoiceInputSettingsPatch } from '#shared/ipc/voice-input'
import type { ShortcutKeyboard } from '#shared/voice-input-domain/shortcut-chord'
import {
  cloneVoiceInputSettingsSnapshot,
  type VoiceInputSettingsSnapshot,
} from '#shared/voice-input-domain/voice-input-settings'
import type { VoiceInputSettingsStore } from './settings-store'
import { resolvePatchedShortcutSlots } from './shortcut-patch'

interface SettingsUpdateHooks {
  /** Called at once when something is switched off, before anything is saved. */
  onOptimisticDisable?(settings: VoiceInputSettingsSnapshot): void
  /**
   * Awaited after the save, so the file and the cache already hold the new settings while
   * onCommitted still waits.
   */
  readonly waitBeforeApply?: Promise<unknown>
  onCommitted?(settings: VoiceInputSettingsSnapshot): Promise<void> | void
}

export interface VoiceInputSettingsCoordinator {
  get(): Promise<VoiceInputSettingsSnapshot>
  update(patch: VoiceInputSettingsPatch, hooks?: SettingsUpdateHooks): Promise<VoiceInputSettingsSnapshot>
}

export interface SettingsCoordinatorOptions {
  readonly load: VoiceInputSettingsStore['loadVoiceInputSettings']
  readonly save: VoiceInputSettingsStore['saveVoiceInputSettings']
  readonly keyboard?: ShortcutKeyboard
}

/** Sets whether a selection may be read by copying, and whether the user has decided that since a damaged file. */
export function withCopyPreference(
  settings: VoiceInputSettingsSnapshot,
  choice: boolean | undefined,
  corrupted: boolean | undefined,
): VoiceInputSettingsSnapshot {
  // Both keys are taken out first, since a spread alone could not remove them: an undefined choice
  // leaves no key, and a false corrupted drops the mark.
  const { compatibleSelectionRead: _, persistedConfigCorrupted: __, ...rest } = settings
  return {
    ...rest,
    ...(choice !== undefined && { compatibleSelectionRead: choice }),
    ...(corrupted && { persistedConfigCorrupted: true }),
  }
}

/**
 * Holds the current settings and saves changes in order. Switching off takes effect before it is saved, and the last
 * request for a switch wins, whatever the order of the saves.
 */
export function createVoiceInputSettingsCoordinator(
  options: SettingsCoordinatorOptions,
): VoiceInputSettingsCoordinator {
  const { load, save, keyboard = {} } = options
  let cache: VoiceInputSettingsSnapshot | undefined
  const enqueue = createSerialQueue()
  let enabledRevision = 0
  let copyRevision = 0

  async function readCache(): Promise<VoiceInputSettingsSnapshot> {
    const loaded = cache ?? (await load())
    // The cache is looked at again after the wait, because another update may have filled it
    // during the load; a plain assignment would undo its switch-off.
    cache ??= loaded
    return cache
  }

  async function update(
    patch: VoiceInputSettingsPatch,
    hooks: SettingsUpdateHooks = {},
  ): Promise<VoiceInputSettingsSnapshot> {
    // Called only for its throw, before a counter or the cache changes, so a refused chord leaves
    // no trace of its patch.
    resolvePatchedShortcutSlots(await readCache(), patch, keyboard)
    const setsEnabled = patch.enabled !== undefined
    const setsCopy = patch.compatibleSelectionRead !== undefined
    if (setsEnabled) enabledRevision += 1
    if (setsCopy) copyRevision += 1
    const ownEnabledRevision = enabledRevision
    const ownCopyRevision = copyRevision

    if (patch.enabled === false || patch.compatibleSelectionRead === false) {
      const disabled = {
        ...cloneVoiceInputSettingsSnapshot(await readCache()),
        ...(patch.enabled === false && { enabled: false }),
        ...(patch.compatibleSelectionRead === false && { compatibleSelectionRead: false }),
      }
      // From here on get() reports the switch as off. If the save fails the cache keeps it off,
      // and a later commit that does not set this switch writes it.
      cache = disabled
      hooks.onOptimisticDisable?.(disabled)
    }

    // True until a later update sets the same switch. With updates numbered 1 and 2 the counter
    // stands at 2, so the first one no longer decides.
    const holdsEnabled = () => setsEnabled && ownEnabledRevision === enabledRevision
    const holdsCopy = () => setsCopy && ownCopyRevision === copyRevision

    /** Both switches as they are wanted now: a later request may have changed them. */
    function withSwitches(settings: VoiceInputSettingsSnapshot): VoiceInputSettingsSnapshot {
      // A switch that this update does not hold comes from the cache, not from the loaded
      // settings, so a change of language saved during a switch-off still writes off.
      const current = cache ?? settings
      const switched = { ...settings, enabled: holdsEnabled() ? settings.enabled : current.enabled }
      if (holdsCopy()) return withCopyPreference(switched, patch.compatibleSelectionRead, false)
      return withCopyPreference(switched, current.compatibleSelectionRead, current.persistedConfigCorrupted)
    }

    async function commit(): Promise<VoiceInputSettingsSnapshot> {
      const persisted = await load()
      // Resolved again on what is loaded now, since an earlier commit may have changed the other
      // chord after the first check.
      const slots = resolvePatchedShortcutSlots(persisted, patch, keyboard)
      const saved = withSwitches({ ...persisted, ...patch, ...slots, activationShortcut: slots.dictationShortcut })
      await save(saved)
      // Applied a second time because a switch may have been turned off while the file was being
      // written.
      const reconciled = withSwitches(saved)
      cache = reconciled
      await hooks.waitBeforeApply
      await hooks.onCommitted?.(reconciled)
      return cloneVoiceInputSettingsSnapshot(reconciled)
    }

    return enqueue(commit)
  }

  return { get: async () => cloneVoiceInputSettingsSnapshot(await readCache()), update }
}
