/*
 * Connects the rules for contact changes to the backend, the query cache and React. `run` passes a
 * save or deletion to one long-lived `changes` object, whose reported state becomes the flags that
 * the editor and the delete dialog read.
 */
import { useMutation, useQueryClient } from '@tanstack/react-query'
import { useLayoutEffect, useRef, useState } from 'react'
import { contactRepo, readContactsAfresh } from '#renderer/data/contacts/contact-repo'
import { replacing } from '#renderer/data/merge/form-text'
import { uploadFile } from '#renderer/data/notes/upload-file'
import { resolveAccountFileUrl } from '#renderer/markdown/file-urls/account-file-urls'
import {
  type ContactChangeState,
  type ContactDeletion,
  type ContactSave,
  createContactChanges,
} from './contact-changes'
import { createPhotoUpload } from './contact-photo'

/** The changes of one editor or dialog. `onAlreadySaved` hears which requested fields the contact has already. */
export function useContactMutation(token: string, onAlreadySaved?: (fields: readonly string[]) => void) {
  const client = useQueryClient()
  const [state, setState] = useState<ContactChangeState>('ready')
  // `changes` is built once and would otherwise keep the callback of the first render. The ref is
  // refreshed after each render, so the newest callback is the one called.
  const latest = useRef(onAlreadySaved)
  useLayoutEffect(() => {
    latest.current = onAlreadySaved
  })

  // The state initializer runs once per mounted component, so what `changes` and the photo upload
  // remember lasts from one attempt to the next. The token and client of the first render stay in
  // use as well.
  const [changes] = useState(() =>
    createContactChanges({
      backend: {
        add: (contact) => contactRepo.add(token, contact),
        // `replacing` joins the request only when the notes change, and it is given the notes as
        // they were stored. Spreading false adds nothing.
        edit: (contactId, fields, storedNotes) =>
          contactRepo.edit(token, contactId, {
            ...fields,
            ...(fields.notes !== undefined && replacing(client, token, storedNotes)),
          }),
        delete: (contactId) => contactRepo.delete(token, contactId),
      },
      readCachedList: () => client.getQueryData(contactRepo.listQuery(token).queryKey),
      readListAfresh: () => readContactsAfresh(client, token),
      resolvePhoto: createPhotoUpload({
        upload: (file) => uploadFile(token, file, 'avatar', undefined, { queryClient: client }),
        resolveUrl: (fileId) => resolveAccountFileUrl(token, fileId),
      }),
      // Notes name their contacts.
      onReadBack: () => void client.invalidateQueries({ queryKey: ['note', 'detail'] }),
      onStateChange: setState,
      onAlreadySaved: (fields) => latest.current?.(fields),
    }),
  )
  // Failures are not retried automatically; another attempt needs a new call to `run`.
  const mutation = useMutation({
    mutationFn: (change: ContactSave | ContactDeletion) => changes.run(change),
    retry: false,
  })

  // The internal state is split in two: `edit-unconfirmed` sets `needsReadback` and leaves
  // `creation` at `ready`, while the two creation states do the reverse.
  return {
    run: mutation.mutateAsync,
    isPending: mutation.isPending,
    error: mutation.error,
    creation: state === 'creation-unknown' ? 'unknown' : state === 'creation-acknowledged' ? 'acknowledged' : 'ready',
    needsReadback: state === 'edit-unconfirmed',
    waitForPending: changes.waitForPending,
    allowCreation: changes.allowCreation,
  } as const
}
