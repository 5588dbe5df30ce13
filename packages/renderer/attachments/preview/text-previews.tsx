import { useFileText } from '#renderer/markdown/file-urls/use-file-content'
import { MarkdownTypeset } from '#renderer/markdown/markdown-typeset'
import { previewFileEmpty } from '#renderer/messages/file-preview'
import { fileExtensionOf } from '#shared/files/file-kind'
import { PreviewScroller } from './preview-scroller'
import { PreviewCutNotice, PreviewEmptyState, PreviewErrorState, PreviewLoadingState } from './preview-states'

/** More than this would hold up the page while it is typeset. */
const MAX_SHOWN_CHARACTERS = 200_000
const PLAIN_TEXT_EXTENSIONS = new Set(['', 'txt', 'text', 'log', 'srt', 'vtt'])

export function MarkdownFilePreview({ url }: { url: string }) {
  return <TypesetFile url={url} toMarkdown={(text) => text} />
}

export function TextFilePreview({ url, filename }: { url: string; filename: string }) {
  const extension = fileExtensionOf(filename)
  if (PLAIN_TEXT_EXTENSIONS.has(extension)) return <TypesetFile url={url} toMarkdown={null} />
  return <TypesetFile url={url} toMarkdown={(text) => toFencedCode(text, extension)} />
}

/** The fence is longer than any in the text, so the text cannot end it. */
export function toFencedCode(text: string, extension: string): string {
  const longestRun = (text.match(/`+/g) ?? []).reduce((longest, run) => Math.max(longest, run.length), 2)
  const fence = '`'.repeat(longestRun + 1)
  const language = /^(?!mermaid$)\w+$/.test(extension) ? extension : 'text'
  return `${fence}${language}\n${text.replace(/\n$/, '')}\n${fence}`
}

/** Without `toMarkdown` the text stays as it was written, in lines that wrap. */
function TypesetFile({ url, toMarkdown }: { url: string; toMarkdown: ((text: string) => string) | null }) {
  const { status, data: text } = useFileText(url)
  if (text === null) return status === 'loading' ? <PreviewLoadingState /> : <PreviewErrorState />
  if (text.trim() === '') return <PreviewEmptyState>{previewFileEmpty()}</PreviewEmptyState>
  const shown = text.slice(0, MAX_SHOWN_CHARACTERS)
  return (
    <PreviewScroller>
      {(zoom) => (
        <div style={{ zoom }}>
          {toMarkdown === null ? (
            <pre
              data-selectable="true"
              className="px-5 py-4 font-mono text-[13px] leading-5.5 wrap-anywhere whitespace-pre-wrap"
            >
              {shown}
            </pre>
          ) : (
            <MarkdownTypeset preset="typeset-doc" className="px-5 py-4">
              {toMarkdown(shown)}
            </MarkdownTypeset>
          )}
          {text.length > MAX_SHOWN_CHARACTERS && <PreviewCutNotice />}
        </div>
      )}
    </PreviewScroller>
  )
}
