import { type ComponentProps, type MouseEvent, memo, useMemo } from 'react'
import { useLocale } from '#renderer/messages/locale'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { BlockNode } from './dialect/document-tree'
import { inlineMathExtension, mathBlockExtension, normalizeDisplayMath } from './dialect/math-extensions'
import { parseMarkdownBlocks } from './dialect/parse-markdown-blocks'
import { pruneLastBlock } from './dialect/prune-empty-trailing-block'
import { codeHighlighter } from './highlighter/code-highlighter'
import { createMarkdownHighlighter } from './highlighter/create-code-highlighter'
import { MathFormula } from './math/math-formula'
import { openWebLink } from './open-web-link'
import { TextPicture } from './pictures/text-picture'
import { type MarkdownComponents, type RenderOptions, renderBlockNode } from './typeset/render-nodes'
import { TypesetCode, TypesetCodeFrame } from './typeset/typeset-code'
import './prose.css'
import './typeset/typeset.css'

export const typesetMarkdownOptions: RenderOptions = {
  frontmatter: false,
  headingIds: false,
  allowHtml: false,
  extensions: [mathBlockExtension, inlineMathExtension],
  highlighter: createMarkdownHighlighter(codeHighlighter),
  codeLineNumbers: true,
  components: {
    pre: TypesetCodeFrame,
    code: TypesetCode,
    img: TextPicture,
    'math-block': ({ latex }: { latex: string }) => <MathFormula latex={latex} display />,
    table: (props: ComponentProps<'table'>) => (
      <div className="overflow-x-auto">
        <table {...props} />
      </div>
    ),
  },
}

interface MarkdownTypesetProps {
  children: string
  /** Keep the map's identity: a new one re-renders every block. */
  components?: MarkdownComponents
  className?: string
  preset?: 'typeset-card' | 'typeset-doc'
}

/** Read-only formatted text. A text that grows at its end re-renders only the blocks that changed. */
export function MarkdownTypeset({ children, components, className, preset }: MarkdownTypesetProps) {
  const { locale } = useLocale()
  // biome-ignore lint/correctness/useExhaustiveDependencies: blocks hold translated labels, so a new language needs new options
  const options = useMemo(
    () => ({ ...typesetMarkdownOptions, components: { ...typesetMarkdownOptions.components, ...components } }),
    [components, locale],
  )
  const blocks = useMemo(() => {
    const nodes = pruneLastBlock(parseMarkdownBlocks(normalizeDisplayMath(children), options).children)
    return nodes.map((node, index) => ({ node, index, signature: JSON.stringify(node) }))
  }, [children, options])

  return (
    // biome-ignore lint/a11y: the clicks come from links, which the keyboard can activate
    <div className={joinClassNames('typeset', preset, className)} data-selectable="true" onClick={followLink}>
      {blocks.map((block) => (
        <MarkdownBlock key={block.index} {...block} options={options} />
      ))}
    </div>
  )
}

interface MarkdownBlockProps {
  node: BlockNode
  index: number
  signature: string
  options: RenderOptions
}

export const MarkdownBlock = memo(
  function MarkdownBlock({ node, index, options }: MarkdownBlockProps) {
    return renderBlockNode(node, options, `b${index}`, 'auto')
  },
  (last, next) => last.signature === next.signature && last.options === next.options,
)

/** A link in a text never navigates the page. Footnote links stay inside their own text, as ids repeat between texts. */
function followLink(event: MouseEvent<HTMLElement>): void {
  const href = event.target instanceof Element ? event.target.closest('a[href]')?.getAttribute('href') : null
  if (href == null || event.defaultPrevented || href.startsWith('mailto:')) return
  event.preventDefault()
  if (!href.startsWith('#')) openWebLink(href)
  else event.currentTarget.querySelector(`[id="${CSS.escape(href.slice(1))}"]`)?.scrollIntoView({ block: 'nearest' })
}
