import { type ComponentType, lazy, Suspense } from 'react'
import type { PageDescriptor } from '#renderer/shell/page-stack'
import { AudioWorkspaceHeader } from './audio-workspace-header'
import type { AudioWorkspaceProps } from './audio-workspace-props'

let loaded: ComponentType<AudioWorkspaceProps> | undefined

async function loadPane() {
  loaded = (await import('./pane-content')).AudioWorkspacePane
  return { default: loaded }
}

const LazyPane = lazy(loadPane)

/** Lets the pane open without a loading state. A failure shows when the pane is opened. */
export function preloadAudioWorkspace(): void {
  loadPane().catch(() => {})
}

/** The layer with an audio's player and transcript, for `usePageStack().push`. */
export function audioWorkspacePane(options: Omit<AudioWorkspaceProps, 'onClose'>): PageDescriptor {
  // React keeps a Suspense fallback for 300 ms, even when the code is there already.
  const Pane = loaded ?? LazyPane
  return {
    id: `audio-workspace:${options.audio.id}`,
    render: (close) => (
      <Suspense fallback={<AudioWorkspaceHeader title={options.title} onClose={close} />}>
        <Pane {...options} onClose={close} />
      </Suspense>
    ),
  }
}
