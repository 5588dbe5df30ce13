// The package `@tessaloom/ring-sdk/glue`: what turns a ring's keys and packets into a recording.
export { GestureRecordingSession, type RecordingBoundary } from './gesture-recording-session'
export { MacStreamingM4aEncoder } from './mac-streaming-m4a-encoder'
export { type PcmSink, StreamingRecordingPipeline } from './streaming-recording-pipeline'
