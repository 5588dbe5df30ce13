/*
 * Shows two block editors on the same memo, and below them the markdown of the first. That editor
 * and the text field share one state: edits in the editor reach the field through `onDirty`, and
 * typing in the field mounts the editor anew. The second editor always gets the original memo, and
 * its edits are not passed on.
 */
import { useState } from 'react'
import { BlockMemoEditor } from '#renderer/editor/block-editor/block-memo-editor'
import { Textarea } from '#renderer/ui/textarea'
import { Plate } from './plate'

const MEMO = `## The gates

The mill ran on the **ebb only**.

| Gate | Built | Keeper | State |
| --- | --- | --- | --- |
| North | 1871 | Ida | sound |
| South | 1902 | Bram | rusted |
| East | 1864 | Cato | gone |

- Record the hinge
- Ask for the photograph`

/** Two editors, so that it shows when the handles of one reach into the other. */
export function BlockEditors() {
  const [markdown, setMarkdown] = useState(MEMO)
  const [loads, setLoads] = useState(0)
  // Looked up once, on the first render; if the page has no `main` by then, it stays null.
  const [scrollContainer] = useState(() => document.querySelector('main'))
  // In a narrow window the toolbar belongs to the editor that was used last.
  const [lastUsed, setLastUsed] = useState<'saved' | 'extended'>('saved')
  return (
    <>
      <Plate title="Block editor" className="col-span-12 col-start-1 lg:col-span-6">
        <BlockMemoEditor
          key={loads}
          markdown={markdown}
          className="pb-6"
          enableMobileToolbar={lastUsed === 'saved'}
          scrollContainer={scrollContainer}
          onEditorReady={(editor) => editor.on('focus', () => setLastUsed('saved'))}
          onDirty={({ getMarkdown }) => setMarkdown(getMarkdown())}
        />
      </Plate>
      <Plate title="Block editor beyond markdown" className="col-span-12 lg:col-span-6">
        <BlockMemoEditor
          markdown={MEMO}
          className="pb-6"
          extendedFormat
          enableMobileToolbar={lastUsed === 'extended'}
          scrollContainer={scrollContainer}
          onEditorReady={(editor) => editor.on('focus', () => setLastUsed('extended'))}
        />
      </Plate>
      <Plate title="Block editor markdown" className="col-span-12">
        <Textarea
          aria-label="Block editor markdown"
          className="h-40 font-mono"
          value={markdown}
          onChange={({ target }) => {
            // The new key makes React mount the first editor again with the typed text. `onDirty`
            // leaves the key alone, since a new mount at each edit would throw away the editor's
            // own state, such as its cursor.
            setMarkdown(target.value)
            setLoads(loads + 1)
          }}
        />
      </Plate>
    </>
  )
}
