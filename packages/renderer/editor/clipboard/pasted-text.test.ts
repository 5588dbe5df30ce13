import { expect, test } from 'vitest'
import { readCertainMarkdown } from './pasted-text'

test.each([
  '# Mill\n\n1. **Oil** the `**kwargs` hinge\n\n   ```sh\n   # now\n   ```\n2. See [the plan](https://a.example/b_c)\n\n> *Soon*',
  '* [x] a\n* [ ] b',
  '| a | **b** |\n|---|:-:|\n| 1 | $x$ |',
  '这是**加粗**文字',
  '# Mill\n\n- Oil\n  - Hinges\n\n## Lock\n1. Open it',
  '![Gate](data:image/png;base64,AA)\n\n$$\ny\n$$',
  '[![Gate](https://a.example/b.svg)](https://a.example/) <https://a.example/c_d> <ada@a.example>',
])('%j is markdown', (text) => {
  expect(readCertainMarkdown(text)).not.toBeNull()
})

test.each([
  '# install\nnpm ci\n\n- a\n1. b',
  'find . -name "*.log" -o -name "*.tmp" | xargs -0 rm',
  '(2) * important * and 2 *important* 3 for $5 or 4$',
  '# Hosts\n- mill\n- lock',
  '# Hosts\n\n- name: mill\n  port: 80',
  'npm ci\n## Then\n- a',
  '[draft] <b>a</b> &lt; `e` ~~c~~ __d__\n---',
  '> quoted\n> - a\n1) b',
  'def f(**kwargs):\n    return g(**kwargs, **{"a": 1})',
  '**/node_modules/**\n*.log',
  '**Part** 12*45*7',
  '**Note:** call __init__ in C:\\_temp',
  '**Dates**\n1. May\n1. June',
  '**Key** &amp; [x](https://a.example)\n    indented',
  '**Total**\n---\n5 * 3 * 2',
])('%j may be something else', (text) => {
  expect(readCertainMarkdown(text)).toBeNull()
})
