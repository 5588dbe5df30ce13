import opfsWorker from '#renderer/foundation/recording-storage/opfs-meta.worker?worker&url'
import frameWorklet from './workers/capture-frames.worklet?worker&url'
import exportWorker from './workers/export.worker?worker&url'
import pipelineWorker from './workers/pipeline.worker?worker&url'
import trackWorker from './workers/track.worker?worker&url'

/** Puts the recorder's workers into the browser's cache, from which they also start without a connection. */
export async function preloadRecorder(): Promise<void> {
  const files = [opfsWorker, frameWorklet, exportWorker, pipelineWorker, trackWorker]
  await Promise.all(files.map(async (file) => (await fetch(file)).arrayBuffer()))
}
