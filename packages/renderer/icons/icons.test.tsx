/*
 * Renders icons to static markup and checks the text for what callers rely on: which attributes
 * they can replace, which parts move, that mask ids don't clash, and which icon has a name.
 * Nothing is mounted, so only the first render is covered.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { ControlIconCheckboxSelectedMuted, ControlIconPlus } from './control-icons'
import { DestinationIconNotes, DestinationIconScheduled } from './destination-icons'
import { InterfaceIconAlertBubble, InterfaceIconKeyboard } from './interface-icons'
import { ToolKindIconEdit } from './tool-kind-icons'

test('what the caller gives replaces the attributes of a glyph, but never its drawing', () => {
  const markup = renderToStaticMarkup(
    <ControlIconPlus width="30" viewBox="0 0 9 9" aria-hidden="false">
      <text>Mine</text>
    </ControlIconPlus>,
  )
  // The pattern spans the whole markup, so it also fixes the order of the attributes and shows
  // that the caller's text is gone.
  expect(markup).toMatch(
    /^<svg aria-hidden="false" focusable="false" width="30" height="18" fill="currentColor" viewBox="0 0 9 9"><path d="[^"]+"><\/path><\/svg>$/,
  )
  expect(renderToStaticMarkup(<ControlIconCheckboxSelectedMuted style={{ top: 0 }} />)).not.toContain('color:')
})

test('a destination icon keeps its own class beside the caller’s, and moves only its moving parts', () => {
  const markup = renderToStaticMarkup(<DestinationIconNotes className="mine" />)
  expect(markup).toContain('class="anim-icon mine"')
  expect(markup).toContain('<path data-anim-part="frame" fill')
  expect(markup).toContain('data-anim-part="line-1" data-anim="" style="--anim:note-line-write;--anim-dur:340ms;')
  // A delay of zero must be written out, not dropped as an empty value.
  expect(renderToStaticMarkup(<DestinationIconScheduled />)).toContain('--anim:speed-line;--anim-delay:0ms')
})

test('two edit icons on one page each mask their own line', () => {
  const markup = renderToStaticMarkup(
    <>
      <ToolKindIconEdit />
      <ToolKindIconEdit />
    </>,
  )
  const ids = [...markup.matchAll(/<mask id="([^"]+)"/g)].map(([, id]) => id)
  const uses = [...markup.matchAll(/mask="url\(#([^)]+)\)"/g)].map(([, id]) => id)
  // Ids are shared by the whole page; with equal ones, both icons would point to the first mask.
  expect(new Set(ids).size).toBe(2)
  expect(uses).toEqual(ids)
  expect(ids.join()).not.toContain(':')
})

// The zero case shows that the default width replaces a missing value, not a zero: 0 stays 0 and
// the stem becomes 0.1.
test.each([
  { given: undefined, outline: 1.4, stem: 1.5 },
  { given: 2, outline: 2, stem: 2.1 },
  { given: 0, outline: 0, stem: 0.1 },
])('the alert bubble with a stroke width of $given has a bolder stem', ({ given, outline, stem }) => {
  const markup = renderToStaticMarkup(<InterfaceIconAlertBubble strokeWidth={given} />)
  // The matches come in document order, the outline before the stem.
  expect([...markup.matchAll(/stroke-width="([^"]+)"/g)].map(([, width]) => Number(width))).toEqual([outline, stem])
})

test('only the keyboard has a name of its own', () => {
  const markup = renderToStaticMarkup(<InterfaceIconKeyboard />)
  expect(markup).toContain('<title>Keyboard</title>')
  expect(markup).not.toContain('aria-hidden')
})
