import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { noteDetailQuery } from '#renderer/data/notes/note-queries'
import { isNotFoundError } from '#renderer/foundation/errors/is-not-found'
import { useAccessToken } from '#renderer/foundation/session/session'
import { AudioWorkspace } from './audio-workspace'
import type { AudioWorkspaceProps } from './audio-workspace-props'

/** Keeps the audio as fresh as its note, and closes when the note no longer holds it. */
export function AudioWorkspacePane(props: AudioWorkspaceProps) {
  const { noteId = '', isShareSource, onClose } = props
  const token = useAccessToken()
  const enabled = noteId !== '' && token !== '' && !isShareSource
  const query = useQuery({ ...noteDetailQuery(noteId, token), enabled })
  const note = enabled ? query.data : undefined
  const found = note?.audioNotes.find(({ id }) => id === props.audio.id)
  // While a read that may bring the audio back is running, the pane keeps what it showed last.
  const [audio, setAudio] = useState(found ?? props.audio)
  if (found !== undefined && found !== audio) setAudio(found)

  const isMissing = query.isSuccess ? found === undefined : isNotFoundError(query.error)
  const isGone = enabled && isMissing && query.isFetchedAfterMount && !query.isFetching
  useEffect(() => {
    if (isGone) onClose()
  }, [isGone, onClose])

  if (isGone) return null
  const allowMemoEditing = props.allowMemoEditing && !note?.meta.isTrashed
  return (
    <AudioWorkspace
      key={`${token} ${audio.id}`}
      {...props}
      token={token}
      audio={audio}
      allowMemoEditing={allowMemoEditing}
    />
  )
}
