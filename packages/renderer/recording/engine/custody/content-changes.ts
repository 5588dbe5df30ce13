import type {
  RecordingAsset,
  RecordingContent,
  RecordingMarker,
  RecordingMemo,
} from '#shared/recording-domain/recording-manifest'
import { assertNever } from '#shared/state/assert-never'

export type ContentChange =
  | { readonly type: 'title'; readonly title: string }
  /** With a source version, the change applies only to the input that was captured under it, and only once. */
  | { readonly type: 'memo'; readonly memo: RecordingMemo; readonly sourceVersion?: number }
  | { readonly type: 'marker'; readonly marker: RecordingMarker }
  | { readonly type: 'delete-marker'; readonly markerId: string }

function upsert<Item>(items: readonly Item[], item: Item, isSame: (other: Item) => boolean): Item[] {
  return items.some(isSame) ? items.map((other) => (isSame(other) ? item : other)) : [...items, item]
}

function revise(content: RecordingContent, change: Partial<RecordingContent>): RecordingContent {
  return { ...content, ...change, revision: content.revision + 1 }
}

function withMarker({ markers }: RecordingContent, marker: RecordingMarker): RecordingMarker[] {
  const sameId = ({ markerId }: RecordingMarker) => markerId === marker.markerId
  return upsert(markers, { ...markers.find(sameId), ...marker }, sameId).sort((a, b) => a.timestampSec - b.timestampSec)
}

export function applyContentChange(content: RecordingContent, change: ContentChange): RecordingContent {
  switch (change.type) {
    case 'title':
      return change.title === content.title ? content : revise(content, { title: change.title })
    case 'memo':
      return revise(content, {
        memos: upsert(content.memos, change.memo, ({ memoId }) => memoId === change.memo.memoId),
      })
    case 'marker':
      return revise(content, { markers: withMarker(content, change.marker) })
    case 'delete-marker':
      return revise(content, {
        markers: content.markers.filter(({ markerId }) => markerId !== change.markerId),
        assets: content.assets.filter(({ target }) => target.kind !== 'marker' || target.markerId !== change.markerId),
      })
    default:
      return assertNever(change)
  }
}

/** A picture for a marker that does not exist yet creates it at that time. */
export function withAssetAdded(content: RecordingContent, asset: RecordingAsset, timestampSec = 0): RecordingContent {
  const assets = [...content.assets, asset]
  if (asset.target.kind === 'attachment') return revise(content, { assets })
  const { markerId } = asset.target
  const known = content.markers.find((marker) => marker.markerId === markerId)
  const marker: RecordingMarker = {
    markerId,
    kind: 'image',
    timestampSec,
    ...known,
    imageIds: [...(known?.imageIds ?? []), asset.assetId],
  }
  return revise(content, { assets, markers: withMarker(content, marker) })
}

/** An image marker goes with its last picture. */
export function withAssetRemoved(content: RecordingContent, assetId: string): RecordingContent {
  const markers = content.markers.flatMap((marker) => {
    if (!marker.imageIds?.includes(assetId)) return [marker]
    const imageIds = marker.imageIds.filter((id) => id !== assetId)
    return imageIds.length === 0 && marker.kind === 'image' ? [] : [{ ...marker, imageIds }]
  })
  return revise(content, { markers, assets: content.assets.filter((asset) => asset.assetId !== assetId) })
}
