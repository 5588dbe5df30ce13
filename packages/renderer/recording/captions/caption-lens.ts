import { createStoredSetting } from '#renderer/foundation/stored-setting'

/** Whether live captions are shown in larger type. */
export const recordingCaptionLensAtom = createStoredSetting({
  key: 'tessaloom.recording.caption-lens',
  parse: (stored) => (typeof stored === 'boolean' ? stored : undefined),
  fallback: false,
})
