/*
 * Lays out a bottom bar with the caller's controls, a button that follows the playback and one
 * that opens the marks panel. The marker store decides whether the panel is open, while the height
 * the user drags is held here and goes both to the grip and to the capsule. A callback or follow
 * object that is left out takes its control away, so the caller decides through its props what the
 * user can do.
 */
import { type ReactNode, type Ref, useState } from 'react'
import type { NoteMarker } from '#renderer/data/notes/model/note'
import { MaterialSymbolIconFlag } from '#renderer/icons/audio-icons'
import { ControlIconPlus } from '#renderer/icons/control-icons'
import { InterfaceIconPlaybackAnchor } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/audio-workspace'
import { Button } from '#renderer/ui/button'
import { PaneCapsule } from '#renderer/ui/pane-capsule'
import { PaneCapsulePanelGrip } from '#renderer/ui/pane-capsule-grip'
import type { OnPreviewImage } from './markers/marker-images'
import { MarksPanelBody } from './markers/marks-panel-body'
import type { useMarkers } from './markers/use-markers'

interface PlayerCapsuleProps {
  ref: Ref<HTMLElement>
  /**
   * The result of the hook comes in from the caller, so whoever else holds it works on the same
   * store. `state` is read for rendering, and changes go through `store`.
   */
  markers: ReturnType<typeof useMarkers>
  /** Absent without a transcript. */
  follow: { readonly isOn: boolean; toggle(): void } | undefined
  /** Absent when the audio is read-only. */
  onAddMarker: (() => void) | undefined
  onMarkerSelect(marker: NoteMarker): void
  onPreviewImage: OnPreviewImage
  /** The player and the transcribe controls. */
  children: ReactNode
}

/** The bar at the bottom of the workspace, with the markers as its panel. */
export function PlayerCapsule({
  ref,
  markers: { state, store },
  follow,
  onAddMarker,
  children,
  ...handlers
}: PlayerCapsuleProps) {
  // Null until the grip reports a height. It lives here and not in the panel, so a height once
  // dragged is still there when the panel is closed and opened again.
  const [panelHeight, setPanelHeight] = useState<number | null>(null)
  const { open } = state.panel

  // `onAddMarker` does two jobs: without it the add button is gone and the body is not writable,
  // but the existing marks are still listed.
  const panel = (
    <>
      <PaneCapsulePanelGrip
        height={panelHeight}
        bodySelector=".pane-capsule-body"
        extraChromeSelector="[data-slot='marks-tools']"
        surfaceSelector="[data-audio-workspace]"
        topInset={8}
        onResize={setPanelHeight}
      />
      <div data-slot="marks-tools" className="flex h-11 items-center justify-between ps-4.5 pe-3 pt-2">
        <h2 className="text-xs font-medium text-muted-foreground">{m.marks()}</h2>
        {onAddMarker && (
          <Button variant="ghost" onClick={onAddMarker}>
            <ControlIconPlus />
            {m.markAdd()}
          </Button>
        )}
      </div>
      <MarksPanelBody
        state={state}
        store={store}
        writable={onAddMarker !== undefined}
        onSelect={handlers.onMarkerSelect}
        onPreviewImage={handlers.onPreviewImage}
      />
    </>
  )

  // A read-only audio with 0 markers gets no marks button, because its panel would have nothing to
  // show or add; with 1 marker the button is there.
  return (
    <PaneCapsule
      ref={ref}
      aria-label={m.audioPlayer()}
      open={open}
      panel={panel}
      panelHeight={panelHeight}
      className="absolute inset-x-6 bottom-4 mx-auto max-w-168 [anchor-name:--toast-floor] [&>.pane-capsule-row]:flex-wrap"
    >
      {children}
      {follow && (
        <Button
          variant="ghost"
          size="icon-lg"
          aria-label={m.audioFollow()}
          aria-pressed={follow.isOn}
          data-tip={m.audioFollow()}
          className="aria-pressed:bg-foreground/7 aria-pressed:text-foreground [&_.player-anchor-mark]:transition-[fill] [&_.player-anchor-mark]:duration-150 aria-pressed:[&_.player-anchor-mark]:fill-brand"
          onClick={follow.toggle}
        >
          <InterfaceIconPlaybackAnchor />
        </Button>
      )}
      {(onAddMarker || state.markers.length > 0) && (
        <Button
          variant="ghost"
          size="icon-lg"
          aria-label={m.marks()}
          aria-expanded={open}
          data-tip={m.marks()}
          onClick={() => (open ? store.hidePanel() : store.showPanel(null))}
        >
          <MaterialSymbolIconFlag className="size-4.5" />
        </Button>
      )}
    </PaneCapsule>
  )
}
