import { useEffect, useState } from 'react'
import { copyWithToast } from '#renderer/foundation/browser/clipboard'
import * as m from '#renderer/messages/mcp-access'
import { uiCopied } from '#renderer/messages/ui'
import { mcpButtonClassNames } from './mcp-chrome'
import type { TutorialBlock } from './tutorials'

const COPIED_MS = 1600

function TutorialCommandBlock({ text }: { text: string }) {
  const [isCopied, setIsCopied] = useState(false)
  // A second copy does not start the time again.
  useEffect(() => {
    if (!isCopied) return
    const timer = setTimeout(() => setIsCopied(false), COPIED_MS)
    return () => clearTimeout(timer)
  }, [isCopied])

  async function copy(): Promise<void> {
    if (await copyWithToast(text)) setIsCopied(true)
  }

  return (
    <div className="rounded-lg border border-border">
      <div className="flex items-center justify-between border-b border-border py-1 ps-3 pe-1 text-xs text-muted-foreground">
        {m.mcpCommand()}
        <button type="button" className={mcpButtonClassNames('px-2 py-1 font-medium')} onClick={() => void copy()}>
          {isCopied ? uiCopied() : m.mcpCopy()}
        </button>
      </div>
      <p data-selectable="true" className="px-3 py-2.5 font-mono text-xs/5 wrap-anywhere select-text">
        {text}
      </p>
    </div>
  )
}

function TutorialSteps({ items }: Pick<Extract<TutorialBlock, { kind: 'steps' }>, 'items'>) {
  return (
    <ol className="flex flex-col gap-3">
      {items.map(({ text, sub }, index) => (
        <li key={text} className="flex gap-2.5">
          <span
            aria-hidden="true"
            className="grid size-5 shrink-0 place-items-center rounded-full bg-foreground/6 text-2xs font-semibold tabular-nums"
          >
            {index + 1}
          </span>
          <div className="min-w-0">
            {text}
            {sub && (
              <ul className="mt-1 list-disc ps-4 text-muted-foreground">
                {sub.map((line) => (
                  <li key={line} className="break-all">
                    {line}
                  </li>
                ))}
              </ul>
            )}
          </div>
        </li>
      ))}
    </ol>
  )
}

function TutorialTipBlock({ text }: { text: string }) {
  return (
    <p className="flex gap-2.5 rounded-lg bg-foreground/4 px-3 py-2.5 text-muted-foreground">
      <span
        aria-hidden="true"
        className="mt-0.5 grid size-4 shrink-0 place-items-center rounded-full border border-current text-2xs leading-none"
      >
        i
      </span>
      {text}
    </p>
  )
}

export function TutorialBlocks({ blocks }: { blocks: readonly TutorialBlock[] }) {
  return (
    <div data-selectable="true" className="flex flex-col gap-4 text-row select-text">
      {blocks.map((block) => {
        if (block.kind === 'steps') return <TutorialSteps key={block.items[0]?.text} items={block.items} />
        const Block = block.kind === 'command' ? TutorialCommandBlock : TutorialTipBlock
        return <Block key={block.text} text={block.text} />
      })}
    </div>
  )
}
