import { scrubUserPaths } from './anchored-paths'
import { applyIdentityHints, type RedactionHints } from './identity-hints'
import { scrubHostNames, scrubMacAddresses } from './machine-names'
import { scrubNamedTokens, scrubQueryValues, scrubTokens } from './secret-tokens'

/**
 * Replaces what is private in a text by placeholders: the user's folders, names and machines, tokens, secret query
 * values and hardware addresses. It takes time in proportion to the text's length, whatever the text holds.
 */
export function scrubString(text: string, hints?: RedactionHints): string {
  const lowerText = text.toLowerCase()
  const has = (trigger: string) => lowerText.includes(trigger)

  let scrubbed = hints === undefined ? text : applyIdentityHints(text, lowerText, hints)
  scrubbed = scrubTokens(scrubbed)
  if (has('users') || has('/home/') || has('/var/folders/')) scrubbed = scrubUserPaths(scrubbed)
  if (has('=')) scrubbed = scrubQueryValues(scrubbed)
  if (has('tok')) scrubbed = scrubNamedTokens(scrubbed)
  return scrubHostNames(scrubMacAddresses(scrubbed))
}
