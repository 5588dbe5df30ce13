/*
 * Creates one playback per mount and ties its loading and release to the component's life.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { NoteAudio } from '#renderer/data/notes/model/note'
import { audioPlaybackFailed } from '#renderer/messages/audio-workspace'
import { toastApi } from '#renderer/ui/toast-api'
import { renewAudioUrl } from '../renew-audio-url'
import { type AudioPlayback, createAudioPlayback } from './audio-playback'

/** The caller is mounted for one audio. Unmounting stops it. */
export function useAudioPlayback(audio: NoteAudio): AudioPlayback {
  const latest = useRef(audio)
  useLayoutEffect(() => {
    latest.current = audio
  })
  // The initializer runs once, so later props reach the playback only through the ref. A saved
  // position of 60 in an audio of 60 seconds starts at 0.
  const [playback] = useState(() =>
    createAudioPlayback({
      startSeconds: audio.playPosition < audio.duration ? audio.playPosition : 0,
      getUrl: () => latest.current.fileUrl,
      renewUrl: () => renewAudioUrl(latest.current),
      onFailure: () => toastApi.error(audioPlaybackFailed(), { id: 'audio-playback-failed' }),
    }),
  )
  // `open` returns the function that unloads the media, which React runs as the cleanup.
  useEffect(playback.open, [])
  return playback
}
