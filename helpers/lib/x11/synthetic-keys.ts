import type { XFixes } from 'x11'
import { ask, type Display } from './display'

/**
 * A process that sends synthetic keys owns this selection meanwhile, so the key listener can ignore them. The server
 * releases the selection when its owner exits.
 */
const SELECTION = '_TESSALOOM_SYNTHETIC_KEYS'
const NOBODY = 0
const ALL_OWNER_CHANGES = 7

export async function announceSyntheticKeys({ client, window, atom }: Display): Promise<(isSending: boolean) => void> {
  const selection = await atom(SELECTION)
  return (isSending) => client.SetSelectionOwner(isSending ? window : NOBODY, selection)
}

/** Reports when synthetic keys start and stop, in order with the key events. */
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
