/*
 * Decides for each experiment whether it is on, and lets it be switched while the application
 * runs. The state is resolved once at creation, where a command-line flag beats the feature's file
 * and the file beats the default. Later switches change the state in memory, write the file and
 * emit a full snapshot to the listeners.
 */
import path from 'node:path'
import { readJsonFile, replaceFileSync } from '#main/lib/json-file'
import { LABS_FEATURES, type LabsFeature, type LabsSnapshot } from '#shared/ipc/labs-features'
import { createListeners } from '#shared/state/listeners'

export const LABS_FEATURE_SOURCES: Readonly<Record<LabsFeature, { readonly flag: string; readonly file: string }>> = {
  ring: { flag: '--enable-ring', file: 'ring-feature.json' },
  directOutput: { flag: '--enable-direct-output', file: 'direct-output-feature.json' },
}

interface LabsFeatureState {
  readonly enabled: boolean
  readonly source: 'cli' | 'file' | 'default'
}

/** Experiments are on for those who build the application and off for the public. */
export function resolveLabsFeaturesDefault(releaseVisibility: 'public' | 'internal', isDev: boolean): boolean {
  return isDev || releaseVisibility === 'internal'
}

export function resolveLabsFeature(
  feature: LabsFeature,
  argv: readonly string[],
  { enabled }: Record<string, unknown>,
  defaultEnabled: boolean,
): LabsFeatureState {
  // The flag can only turn a feature on. It also wins over a stored false, so a feature switched
  // off during a run is on again at the next start with the same flag.
  if (argv.includes(LABS_FEATURE_SOURCES[feature].flag)) return { enabled: true, source: 'cli' }
  // Anything but a real boolean counts as unset: a stored "false" in quotes falls through to the
  // default.
  if (typeof enabled === 'boolean') return { enabled, source: 'file' }
  return { enabled: defaultEnabled, source: 'default' }
}

export interface LabsFeaturesOptions {
  readonly argv: readonly string[]
  /** The user-data folder, where each feature has a file. */
  readonly directory: string
  readonly defaultEnabled: boolean
  log(message: string, detail: Record<string, unknown>): void
}

export interface LabsFeaturesStore {
  getSnapshot(): LabsSnapshot
  set(feature: LabsFeature, enabled: boolean): LabsSnapshot
  subscribe(listener: (snapshot: LabsSnapshot) => void): () => void
}

export function createLabsFeaturesStore(options: LabsFeaturesOptions): LabsFeaturesStore {
  const { argv, directory, defaultEnabled, log } = options
  const fileOf = (feature: LabsFeature) => path.join(directory, LABS_FEATURE_SOURCES[feature].file)
  const listeners = createListeners<[LabsSnapshot]>()

  function mapFeatures<Value>(read: (feature: LabsFeature) => Value): Record<LabsFeature, Value> {
    // Object.fromEntries types its keys as plain strings, so the cast restores the feature names.
    // It holds as long as LABS_FEATURES lists every member of LabsFeature.
    return Object.fromEntries(LABS_FEATURES.map((feature) => [feature, read(feature)])) as Record<LabsFeature, Value>
  }

  // The files are read here and not again, so an edit made by hand takes effect at the next start.
  const states = mapFeatures((feature) =>
    resolveLabsFeature(feature, argv, readJsonFile(fileOf(feature)), defaultEnabled),
  )
  log('Labs features resolved', { ...states })

  const getSnapshot = () => mapFeatures((feature) => states[feature].enabled)

  function set(feature: LabsFeature, enabled: boolean): LabsSnapshot {
    // Compares the value and not its source: confirming a feature that is on by flag or default
    // writes no file.
    if (states[feature].enabled === enabled) return getSnapshot()
    try {
      replaceFileSync(fileOf(feature), `${JSON.stringify({ enabled }, null, 2)}\n`)
    } catch (error) {
      log('Failed to persist labs feature flag', { feature, error: String(error) })
    }
    // Runs after a failed write too, so the switch holds for this run even though the next start
    // won't know of it.
    states[feature] = { enabled, source: 'file' }
    log('Labs feature switched', { feature, enabled })
    const snapshot = getSnapshot()
    listeners.emit(snapshot)
    return snapshot
  }

  return { getSnapshot, set, subscribe: listeners.add }
}
