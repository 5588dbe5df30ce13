import { useState } from 'react'
import { MemoEditorV2 } from '#renderer/editor/memo-editor-v2'
import { StaticMemoView } from '#renderer/editor/static/static-memo-view'
import { MarkdownTypeset } from '#renderer/markdown/markdown-typeset'
import { Button } from '#renderer/ui/button'
import { Textarea } from '#renderer/ui/textarea'
import { Plate } from './plate'

const MEMO = `## The tide mill

The mill ran on the **ebb only**. Water came in *by itself* and was locked behind [the gates](https://example.com/gates). #interviews

- [x] Ask for the photograph of the 1931 flood mark
- [ ] Record the hinge of gate three
  - early, without traffic

> You did not sleep at night, you slept when the moon let you.

1. The pond holds $V = A h$ of water
2. The wheel turns for \`5 h\`

| Gate | Built | Width |
| --- | --- | --: |
| North | 1871 | 3.2 m |

\`\`\`python
def energy(area, head):  # joules
    return 0.5 * 1025 * 9.81 * area * head ** 2
\`\`\`

$$
E = \\frac{1}{2} \\rho g A h^2
$$

---

潮水磨坊**只在退潮时：**运转。`

const REPLY = `Two of her dates **contradict** the register.[^1]

1. She puts the big flood in *spring 1932*; the register says 9 March 1931.
2. The mill closed ~~in 1947~~ in 1944, when $h < 2$ m.

- [x] Compare the photo list
- [ ] Ask about <img src=x onerror=alert(1)>

> [!WARNING]
> The last grain entry is hard to read.

| Source | Year |
| :-- | --: |
| Interview | 1932 |
| Register | 1931 |

\`\`\`ts title="dates.ts" {2}
const flood = new Date('1931-03-09') // from the register
export const label = \`Flood of \${flood.getFullYear()}\`
\`\`\`

$$
\\int_0^T P(t)\\,dt = E
$$

\`\`\`mermaid
flowchart LR
  Sea --> Pond --> Wheel
\`\`\`

[^1]: Harbour register, 1928 to 1946.`

const SOURCE_FIELD = 'h-full max-h-160 min-h-40 font-mono'

/** Typing in the editor shows what is saved; changing the markdown loads it into the editor. */
export function MemoPlates() {
  const [markdown, setMarkdown] = useState(MEMO)
  const [loads, setLoads] = useState(0)
  const [editable, setEditable] = useState(true)

  function load(text: string): void {
    setMarkdown(text)
    setLoads(loads + 1)
  }

  return (
    <>
      <Plate title="Memo editor" className="col-span-6 col-start-1">
        <MemoEditorV2
          key={loads}
          markdown={markdown}
          editable={editable}
          className="pb-6"
          onDirty={({ getMarkdown }) => setMarkdown(getMarkdown())}
        />
        <Button
          variant="outline"
          size="sm"
          aria-pressed={!editable}
          className="aria-pressed:bg-accent"
          onClick={() => setEditable(!editable)}
        >
          Read-only
        </Button>
      </Plate>
      <Plate title="Static memo" className="col-span-6">
        <StaticMemoView markdown={markdown} />
      </Plate>
      <Plate title="Memo markdown" className="col-span-12">
        <Textarea
          aria-label="Memo markdown"
          className="h-40 font-mono"
          value={markdown}
          onChange={({ target }) => load(target.value)}
        />
      </Plate>
    </>
  )
}

export function ReplyPlates() {
  const [markdown, setMarkdown] = useState(REPLY)
  return (
    <>
      <Plate title="Reply" className="col-span-6">
        <MarkdownTypeset>{markdown}</MarkdownTypeset>
      </Plate>
      <Plate title="Reply markdown" className="col-span-6">
        <Textarea
          aria-label="Reply markdown"
          className={SOURCE_FIELD}
          value={markdown}
          onChange={({ target }) => setMarkdown(target.value)}
        />
      </Plate>
    </>
  )
}
