import { MarkdownTypeset } from '#renderer/markdown/markdown-typeset'
import { audioSummaryEmpty } from '#renderer/messages/audio-workspace'

export function AudioSummaryView({ summary }: { summary: string }) {
  const text = summary.trim()
  if (text === '') {
    return (
      <div
        data-testid="audio-summary-empty"
        className="grid min-h-40 flex-1 place-items-center rounded-lg border border-dashed border-border px-4 text-center text-muted-foreground"
      >
        {audioSummaryEmpty()}
      </div>
    )
  }
  return (
    <div
      data-testid="audio-summary"
      data-selectable="true"
      className="audio-summary text-read [&_:is(h1,h2,h3,h4,h5,h6)]:text-read! [&_:is(h1,h2,h3,h4,h5,h6)]:font-semibold! [&_p]:whitespace-pre-wrap"
    >
      <MarkdownTypeset>{text}</MarkdownTypeset>
    </div>
  )
}
