import { useEffect, useEffectEvent } from 'react'
import { z } from 'zod'
import { readAccountScopedStorage, writeAccountScopedStorage } from '#renderer/foundation/session/account-storage'
import { useAccessToken, useAccountId } from '#renderer/foundation/session/session'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { createUnsavedKeeper } from './unsaved-keeper'

export interface KeptForm<Field extends string> {
  /** Of what is edited; null for something new. */
  readonly id: string | null
  /** The fields as they are stored. */
  readonly stored: Readonly<Record<Field, string>>
  readonly written: Readonly<Record<Field, string>>
}

const keyOf = (name: string) => `tessaloom.unsaved.${name}:`

/** Keeps on this device what a dialog holds when it ends unasked. Give null while nothing would be missed. */
export function useFormKeeping<Field extends string>(name: string, form: KeptForm<Field> | null): void {
  const token = useAccessToken()
  const read = useEffectEvent(() => form && JSON.stringify(form))
  useEffect(() => createUnsavedKeeper(keyOf(name), token, () => read()).dispose, [name, token])
}

/** Opens the dialog again with what it held, once the same account is there again. */
export function useKeptForm<Field extends string>(
  name: string,
  fields: readonly Field[],
  open: (form: KeptForm<Field>) => void,
): void {
  const token = useAccessToken()
  const isAccountKnown = useAccountId() !== null
  const bringBack = useEffectEvent(() => {
    const text = readAccountScopedStorage(keyOf(name), null, token)
    if (text === null) return
    writeAccountScopedStorage(keyOf(name), null, token)
    const texts = z.record(z.enum(fields), z.string())
    const form = parseJsonAs(z.object({ id: z.string().nullable(), stored: texts, written: texts }), text)
    if (form !== null) open(form)
  })
  useEffect(() => {
    if (isAccountKnown) bringBack()
  }, [isAccountKnown])
}
