import { Selection } from '@tiptap/pm/state'
import { expect, test } from 'vitest'
import { joinListsAroundCaret } from '../../extensions/join-lists'
import { openMemo, runCommand, savedMemo } from '../test-memo'
import * as commands from './block-commands'
import { canSaveThroughLink } from './export-block'

const TABLE = '| here |\n| --- |'

test.each([
  ['moves a block down', 'here\n\n# Two', commands.moveBlock('down'), '# Two\n\nhere'],
  ['moves an item within its list', '- one\n- here', commands.moveBlock('up'), '- here\n- one'],
  ['keeps the first item in its list', 'Top\n\n- here\n- two', commands.moveBlock('up'), null],
  [
    'duplicates the whole list',
    '1. one\n2. here',
    commands.duplicateSelectedBlock,
    '1. one\n2. here\n\n1) one\n2) here',
  ],
  ['deletes the line, not the quote', '> one\n>\n> here', commands.deleteSelectedBlock, '> one'],
  ['deletes the text, not the cell', TABLE, commands.deleteSelectedBlock, '|  |\n| --- |'],
  ['types the slash below text', 'here\n\nEnd', commands.insertSlashTrigger, 'here\n\n/\n\nEnd'],
  ['types no slash into a cell', TABLE, commands.insertSlashTrigger, null],
])('%s', (_, before, command, after) => {
  expect(savedMemo(runCommand(openMemo(before, { caretAt: 'here' }), command))).toBe(after)
})

test.each([
  ['- one\n\n\n\n- two', '- one\n- two'],
  ['- one\n\n\n\n1. two', null],
  ['3. May\n\n\n\n12. May\n13. May', '3. May\n\n12) May\n13) May'],
  ['1. one\n\n\n\n1. two\n\n1) three', '1. one\n2. two\n3. three'],
])('Backspace between the lists of %j', (before, after) => {
  const state = openMemo(before)
  const between = Selection.near(state.doc.resolve(state.doc.child(0).nodeSize + 1))
  expect(savedMemo(runCommand(state.apply(state.tr.setSelection(between)), joinListsAroundCaret))).toBe(after)
})

test.each([
  ['https://host/a.png', 'https://host', true],
  ['data:image/png;base64,AA', 'https://host', true],
  ['https://host.evil.example/a.png', 'https://host', false],
  ['https://host:8443/a.png', 'https://host', false],
  ['other://app/a.png', 'own://app', false],
])('a link may save %s on %s: %s', (url, page, expected) => {
  expect(canSaveThroughLink(new URL(url), new URL(page))).toBe(expected)
})
