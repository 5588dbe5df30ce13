import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import type { PageDescriptor } from '#renderer/shell/page-stack'
import { AudioWorkspaceHeader } from './audio-workspace-header'
import type { AudioWorkspaceProps } from './audio-workspace-props'

const Pane = lazyPiece(async () => (await import('./pane-content')).AudioWorkspacePane)

/** Lets the pane open without a loading state. */
export const preloadAudioWorkspace = Pane.preload

/** The layer with an audio's player and transcript, for `usePageStack().push`. */
export function audioWorkspacePane(options: Omit<AudioWorkspaceProps, 'onClose'>): PageDescriptor {
  return {
    id: `audio-workspace:${options.audio.id}`,
    render: (close) => (
      <Pane {...options} onClose={close} fallback={<AudioWorkspaceHeader title={options.title} onClose={close} />} />
    ),
  }
}
