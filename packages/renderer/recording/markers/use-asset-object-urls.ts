import { useEffect, useMemo } from 'react'
import { useStoreSelector } from '#renderer/foundation/browser/use-store'
import type { LocalRecordingSnapshot } from '../engine/custody/snapshot'
import { type AssetOwner, type AssetUrls, createAssetUrlCache, NO_ASSET_URLS } from './asset-url-cache'

/** Object URLs by asset id. They belong to our origin: use them for images and downloads, never to open a page. */
export function useAssetObjectUrls(
  owner: AssetOwner | null | undefined,
  assets: readonly { readonly assetId: string }[],
  assetStatus: LocalRecordingSnapshot['assetStatus'],
  released: boolean,
): AssetUrls {
  const cache = useMemo(() => owner && createAssetUrlCache(owner), [owner])
  const isReadable = (id: string) => !released && !['failed', 'released'].includes(assetStatus[id]?.status ?? '')
  const wanted = assets
    .map(({ assetId }) => assetId)
    .filter(isReadable)
    .join('\n')

  useEffect(() => cache?.want(wanted === '' ? [] : wanted.split('\n')), [cache, wanted])
  useEffect(() => () => cache?.want([]), [cache])
  return useStoreSelector(cache, (urls) => urls ?? NO_ASSET_URLS)
}
