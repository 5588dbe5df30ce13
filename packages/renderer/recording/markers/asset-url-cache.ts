import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { assetRef } from '#shared/recording-domain/publication/byte-releases'
import type { Off } from '#shared/state/disposables'
import type { LocalRecordingHandle } from '../engine/custody/handle'

export type AssetOwner = Pick<LocalRecordingHandle, 'retainBytes' | 'readAsset'>
export type AssetUrls = ReadonlyMap<string, string>

export const NO_ASSET_URLS: AssetUrls = new Map()

interface Entry {
  url: string | null
  readonly release: Off
}

/** Object URLs for a recording's assets. The bytes of an asset are retained for as long as it is wanted. */
export function createAssetUrlCache(owner: AssetOwner) {
  const entries = new Map<string, Entry>()
  const urls = createExternalStore(NO_ASSET_URLS)

  function publish(): void {
    const ready = [...entries].flatMap(([id, { url }]) => (url === null ? [] : [[id, url] as const]))
    if (ready.length !== urls.get().size) urls.set(new Map(ready))
  }

  function remove(id: string, { url, release }: Entry): void {
    entries.delete(id)
    if (url !== null) URL.revokeObjectURL(url)
    release()
    publish()
  }

  async function load(id: string): Promise<void> {
    const release = owner.retainBytes([assetRef(id)])
    if (release === null) return
    const entry: Entry = { url: null, release }
    entries.set(id, entry)
    const bytes = await owner.readAsset(id).catch(() => null)
    if (entries.get(id) !== entry) return
    if (bytes === null) return remove(id, entry)
    entry.url = URL.createObjectURL(bytes)
    publish()
  }

  return {
    getSnapshot: urls.get,
    subscribe: urls.subscribe,
    want(ids: readonly string[]): void {
      for (const [id, entry] of entries) if (!ids.includes(id)) remove(id, entry)
      for (const id of ids) if (!entries.has(id)) void load(id)
    },
  }
}
