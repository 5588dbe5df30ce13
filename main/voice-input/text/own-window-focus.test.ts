import { runInNewContext } from 'node:vm'
import type { BrowserWindow } from 'electron'
import { expect, test } from 'vitest'
import { readOwnWindowFocus } from './own-window-focus'

const COMPOSING = Symbol.for('tessaloom.voiceInput.imeComposing')

interface Elementish {
  readonly localName: string
  readonly attributes?: Readonly<Record<string, string>>
  readonly [property: string]: unknown
}

function element({ attributes = {}, ...properties }: Elementish) {
  const created = {
    getAttribute: (name: string) => attributes[name] ?? null,
    contains: (other: unknown) => other === created,
    ownerDocument: {},
    ...properties,
  }
  return created
}

const input = (attributes: Record<string, string> = {}) => element({ localName: 'input', attributes })
const field = element({ localName: 'textarea' })
const composing = element({ localName: 'div', isContentEditable: true, isConnected: true })
Object.assign(composing.ownerDocument, { [COMPOSING]: composing })

test.each([
  ['nothing', null, 'non-text'],
  ['a text area', field, 'editable'],
  ['one that is read-only', element({ localName: 'textarea', readOnly: true }), 'non-text'],
  ['a plain input', input(), 'editable'],
  ['a number', input({ type: 'Number' }), 'editable'],
  ['a password', input({ type: 'password' }), 'non-text'],
  ['a button', element({ localName: 'button', contentEditable: 'inherit' }), 'non-text'],
  ['rich text', element({ localName: 'div', attributes: { contenteditable: 'plaintext-only' } }), 'editable'],
  ['an unfinished character', composing, 'ime-composing'],
  ['a field in a shadow', element({ localName: 'x-editor', shadowRoot: { activeElement: field } }), 'editable'],
  ['a field in a frame', element({ localName: 'iframe', contentDocument: { activeElement: field } }), 'editable'],
  ['a frame of somebody else', element({ localName: 'iframe', contentDocument: null }), 'non-text'],
])('with %s in focus', async (_, activeElement, focus) => {
  const executeJavaScript = async (script: string) => runInNewContext(script, { document: { activeElement } })
  const window = { isDestroyed: () => false, webContents: { executeJavaScript } } as unknown as BrowserWindow
  expect(await readOwnWindowFocus(window)).toBe(focus)
})
