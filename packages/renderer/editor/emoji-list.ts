import { useEffect, useState } from 'react'

export interface EmojiRecord {
  readonly name: string
  readonly emoji: string
  readonly shortcodes?: readonly string[]
  readonly tags?: readonly string[]
  readonly group?: string
}

/** The list is large and loads on first use. Its fallback pictures are on a public server and are left out. */
async function loadEmojis(): Promise<readonly EmojiRecord[]> {
  const { emojis } = await import('@tiptap/extension-emoji')
  return emojis.flatMap(({ name, emoji, shortcodes, tags, group }) =>
    emoji ? { name, emoji, shortcodes, tags, group } : [],
  )
}

/** Null until the list has been wanted and has loaded. */
export function useEmojis(wanted: boolean): readonly EmojiRecord[] | null {
  const [emojis, setEmojis] = useState<readonly EmojiRecord[] | null>(null)
  const isMissing = wanted && emojis === null
  useEffect(() => {
    // After a failure the menu stays closed, and the next trigger tries again.
    if (isMissing) loadEmojis().then(setEmojis, () => {})
  }, [isMissing])
  return emojis
}
