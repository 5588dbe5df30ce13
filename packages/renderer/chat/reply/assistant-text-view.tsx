import { type ComponentProps, createContext, memo, useContext } from 'react'
import type { Source } from '#renderer/data/agent/agent-stream-events'
import { MarkdownTypeset } from '#renderer/markdown/markdown-typeset'
import { SourcePills } from '../sources/source-pills'
import { InlineReplyImage } from './chat-image'
import { CITATION_HREF, linkCitations } from './link-citations'
import { useSmoothReveal } from './use-smooth-reveal'

/** The sources of the reply that is being drawn. */
export const CitedSources = createContext<readonly Source[]>([])

const COMPONENTS = { a: ReplyLink, img: InlineReplyImage }

export function AssistantTextView({ markdown, streaming }: { markdown: string; streaming: boolean }) {
  return <ReplyText markdown={useSmoothReveal(markdown, { done: !streaming })} />
}

const ReplyText = memo(function ReplyText({ markdown }: { markdown: string }) {
  return <MarkdownTypeset components={COMPONENTS}>{linkCitations(markdown, useContext(CitedSources))}</MarkdownTypeset>
})

function ReplyLink(props: ComponentProps<'a'>) {
  const sources = useContext(CitedSources)
  if (!props.href?.startsWith(CITATION_HREF)) return <a {...props} />
  const indexes = props.href.slice(CITATION_HREF.length).split(',').map(Number)
  return <SourcePills sources={sources.filter(({ index }) => indexes.includes(index))} />
}
