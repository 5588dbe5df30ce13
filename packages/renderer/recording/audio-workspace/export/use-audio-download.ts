import { useRef, useState } from 'react'
import type { NoteAudio } from '#renderer/data/notes/model/note'
import { showApiErrorToast } from '#renderer/foundation/errors/api-error-toast'
import { audioDownloadFailed, audioRevealFailed } from '#renderer/messages/audio-workspace'
import { toastApi } from '#renderer/ui/toast-api'
import { renewAudioUrl } from '../renew-audio-url'
import { saveAudioFile } from './save-audio-file'

type DownloadState =
  | { readonly phase: 'idle' }
  | { readonly phase: 'running'; readonly progress: number | null }
  | { readonly phase: 'saved'; reveal(): Promise<boolean> }

const IDLE: DownloadState = { phase: 'idle' }

export function useAudioDownload(audio: NoteAudio, name: string) {
  const [state, setState] = useState(IDLE)
  const isInFlight = useRef(false)
  const showProgress = (progress: number | null) => setState({ phase: 'running', progress })

  async function start(): Promise<void> {
    if (isInFlight.current) return
    isInFlight.current = true
    showProgress(null)
    try {
      // The pane may have been open for longer than a signed URL lasts.
      const result = await saveAudioFile(await renewAudioUrl(audio), name, showProgress)
      setState(result.kind === 'saved' && result.reveal ? { phase: 'saved', reveal: result.reveal } : IDLE)
    } catch (error) {
      showApiErrorToast(error, audioDownloadFailed)
      setState(IDLE)
    } finally {
      isInFlight.current = false
    }
  }

  async function reveal(): Promise<void> {
    if (state.phase !== 'saved' || (await state.reveal())) return
    toastApi.error(audioRevealFailed())
    setState(IDLE)
  }

  return { state, start, reveal }
}
