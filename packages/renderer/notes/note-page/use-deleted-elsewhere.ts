import { useState } from 'react'
import { isNotFoundError } from '#renderer/foundation/errors/is-not-found'
import { isWritingInNote } from './is-writing-in-note'

/**
 * Whether the backend no longer has the note. It stays open to somebody who is writing in it just then, until they leave
 * it, and their text is kept on this device.
 */
export function useDeletedElsewhere(error: Error | null): boolean {
  const isMissing = isNotFoundError(error)
  const [last, setLast] = useState({ isMissing: false, isWriting: false })
  if (isMissing !== last.isMissing) setLast({ isMissing, isWriting: isMissing && isWritingInNote() })
  return isMissing && !last.isWriting
}
