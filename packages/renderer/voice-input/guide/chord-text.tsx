import { Fragment, type ReactNode } from 'react'
import { hasMacKeyboard } from '#renderer/foundation/browser/keyboard-chords'
import { guideFnPlace, guideRightControlPlace } from '#renderer/messages/voice-input-guide'
import { areShortcutChordsEqual, type VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import { ShortcutKeyCaps } from '../key-caps'

/** A private-use character, which no message contains. */
const SLOT = '\uE000'

/** Renders a message with an element in the place of one of its parameters. */
export function withElement(toText: (slot: string) => string, element: ReactNode): ReactNode {
  const [before, after] = toText(SLOT).split(SLOT)
  return (
    <Fragment>
      {before}
      {after !== undefined && element}
      {after}
    </Fragment>
  )
}

export const isFnOnly = (shortcut: VoiceInputActivationShortcut) => areShortcutChordsEqual(shortcut, { keys: ['fn'] })

/** Says where the Fn key is on this keyboard. */
export const fnHint = () => (hasMacKeyboard() ? guideFnPlace() : guideRightControlPlace())

/** Renders a message with the chord as small key caps. */
export function withChord(
  message: (params: { keys: string }) => string,
  shortcut: VoiceInputActivationShortcut,
): ReactNode {
  const chip = <ShortcutKeyCaps keys={shortcut.keys} size="inline" title={isFnOnly(shortcut) ? fnHint() : undefined} />
  return withElement((keys) => message({ keys }), chip)
}
