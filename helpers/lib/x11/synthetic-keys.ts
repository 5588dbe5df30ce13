import type { XFixes } from 'x11'
import { ask, type Display } from './display'

/**
 * Whoever sends keys in the user's place owns this selection meanwhile, so that the key listener does not take them for
 * the user's. The server gives the selection up by itself when its owner ends.
 */
const SELECTION = '_TESSALOOM_SYNTHETIC_KEYS'
const NOBODY = 0
const ALL_OWNER_CHANGES = 7

export async function announceSyntheticKeys({ client, window, atom }: Display): Promise<(isSending: boolean) => void> {
  const selection = await atom(SELECTION)
  return (isSending) => client.SetSelectionOwner(isSending ? window : NOBODY, selection)
}

/** Tells, in order with the keys themselves, when keys are sent by a program. */
export async function followSyntheticKeys(
  { client, root, atom, onEvent }: Display,
  listener: (isSending: boolean) => void,
): Promise<void> {
  const selection = await atom(SELECTION)
  const fixes = await ask<XFixes>((done) => client.require('fixes', done))
  fixes.SelectSelectionInput(root, selection, ALL_OWNER_CHANGES)
  onEvent((event) => {
    if (event.type === fixes.firstEvent && event.selection === selection) listener(event.owner !== NOBODY)
  })
}
