import { createStoredSetting } from '#renderer/foundation/stored-setting'

/** Whether the user last had the captions enlarged. */
export const recordingCaptionLensAtom = createStoredSetting({
  key: 'tessaloom.recording.caption-lens',
  parse: (stored) => (typeof stored === 'boolean' ? stored : undefined),
  fallback: false,
})
