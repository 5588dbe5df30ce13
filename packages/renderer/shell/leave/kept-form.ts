import { useEffect, useEffectEvent, useRef } from 'react'
import { z } from 'zod'
import { areDraftsRestored } from '#renderer/data/drafts/page-drafts'
import { useStore } from '#renderer/foundation/browser/use-store'
import type { Sent } from '#renderer/foundation/changes/send-once'
import { useAccessToken, useAccountId } from '#renderer/foundation/session/session'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { createUnsavedKeeper, takeUnsaved, type UnsavedKeeper } from './unsaved-keeper'

export interface KeptForm<Field extends string> {
  /** Of what is edited; null for something new. */
  readonly id: string | null
  /** The fields as they are stored. */
  readonly stored: Readonly<Record<Field, string>>
  readonly written: Readonly<Record<Field, string>>
  /** What was sent of something new, while no answer has come. */
  readonly sent?: Sent<Readonly<Record<Field, string>>> | undefined
}

const keyOf = (name: string) => `tessaloom.unsaved.${name}:`

/**
 * Keeps an unsaved text on this device, in case the page or the session ends. Null while nothing would be missed. The
 * returned function tells whether the text is stored.
 */
export function useTextKeeping(name: string, text: string | null): () => boolean {
  const token = useAccessToken()
  const keeper = useRef<UnsavedKeeper>(null)
  useEffect(() => {
    keeper.current = createUnsavedKeeper(keyOf(name), token)
    return keeper.current.dispose
  }, [name, token])
  useEffect(() => keeper.current?.keep(text), [text])
  return () => keeper.current?.isKept() ?? false
}

/** Whether it is known by now what the account has left on this device. */
export function useIsKeptTextReady(): boolean {
  const isRestored = useStore(areDraftsRestored)
  const accountId = useAccountId()
  return isRestored && accountId !== null
}

/** Hands over what was kept, once the same account is there again, until `take` returns false. */
export function useKeptText(name: string, take: (text: string) => boolean, canTake = true): void {
  const token = useAccessToken()
  const isReady = useIsKeptTextReady() && canTake
  const takeLatest = useEffectEvent(take)
  useEffect(() => {
    if (!isReady) return
    const leaving = new AbortController()
    void takeUnsaved(keyOf(name), token, (text) => takeLatest(text), leaving.signal)
    return () => leaving.abort()
  }, [isReady, name, token])
}

/** `useTextKeeping` for what a dialog holds. */
export function useFormKeeping<Field extends string>(name: string, form: KeptForm<Field> | null): () => boolean {
  return useTextKeeping(name, form && JSON.stringify(form))
}

/**
 * Opens the dialog again with what it held. The answer to its save can have been lost: a caller that can tell by its list
 * gives `canOpen` once that is loaded.
 */
export function useKeptForm<Field extends string>(
  name: string,
  fields: readonly Field[],
  open: (form: KeptForm<Field>) => void,
  canOpen = true,
): void {
  function take(text: string): boolean {
    const texts = z.record(z.enum(fields), z.string())
    const sent = z.object({ input: texts, key: z.string() }).optional()
    const schema = z.object({ id: z.string().nullable(), stored: texts, written: texts, sent })
    const form = parseJsonAs(schema, text)
    if (form !== null) open(form)
    return form === null
  }
  useKeptText(name, take, canOpen)
}
