/** What a form does with a connector's stored token. */
export type AccessTokenDraft =
  | { readonly kind: 'keep' }
  | { readonly kind: 'clear' }
  /** A token is being typed; leaving that returns to the previous kind. */
  | { readonly kind: 'input'; readonly value: string; readonly previous: 'keep' | 'clear' }

/** The field of the saved change. Undefined leaves the stored token as it is, an empty text removes it. */
export function accessTokenChange(draft: AccessTokenDraft): string | undefined {
  if (draft.kind === 'keep') return undefined
  return draft.kind === 'clear' ? '' : draft.value
}
