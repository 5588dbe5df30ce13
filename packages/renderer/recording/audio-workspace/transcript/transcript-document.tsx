import { type ReactNode, useDeferredValue, useMemo, useState } from 'react'
import type { TranscriptionStatus } from '#renderer/data/notes/transcription-status'
import { NoteSurfaceBody } from '#renderer/memos/note-frame/note-surface'
import { audioSummaryTab } from '#renderer/messages/audio-workspace'
import { transcriptLabel } from '#renderer/messages/note-page'
import { Tabs, TabsList, TabsPanel, TabsTrigger } from '#renderer/ui/tabs'
import { AudioSummaryView } from './audio-summary-view'
import { countWords, type TranscriptRow } from './segments'
import { TranscriptDocMeta, type TranscriptMetadata } from './transcript-doc-meta'
import { TranscriptEmptyState } from './transcript-empty-state'
import { TranscriptList, type TranscriptListProps } from './transcript-list'

export type TranscriptTab = 'summary' | 'transcript'

export interface TranscriptDocumentProps extends Omit<TranscriptListProps, 'rows'> {
  document: {
    readonly segments: readonly TranscriptRow[]
    readonly summary: string
    readonly metadata: TranscriptMetadata
    /** Chooses the placeholder when there are no segments. */
    readonly outcome: TranscriptionStatus
  }
  /** Shown at the end of the first line while the transcript is shown. */
  tools: ReactNode
  activeTab: TranscriptTab
  onTabChange(tab: TranscriptTab): void
}

const PANEL =
  'transcript-tab-panel flex min-h-0 flex-1 flex-col rounded-none focus-visible:-outline-offset-2 [&[inert]]:hidden'

export function TranscriptDocument({ document, tools, activeTab, onTabChange, ...list }: TranscriptDocumentProps) {
  const { segments, summary, metadata, outcome } = document
  // Counting hours of speech takes a while, so the text is shown first.
  const counted = useDeferredValue(segments, [])
  const wordCount = useMemo(() => (counted.length > 0 ? countWords(counted) : undefined), [counted])
  const meta = <TranscriptDocMeta metadata={metadata} wordCount={wordCount} />
  const transcript =
    segments.length > 0 ? <TranscriptList rows={segments} {...list} /> : <TranscriptEmptyState outcome={outcome} />

  // One tree for both layouts: a summary that arrives must not interrupt a correction.
  const hasSummary = summary.trim() !== ''
  // A deletion can take it away. If the tabs went with it, the next double-click would hit another sentence.
  const [hasTabs, setHasTabs] = useState(hasSummary)
  if (hasSummary && !hasTabs) setHasTabs(true)
  const tab = hasTabs ? activeTab : 'transcript'
  return (
    <Tabs
      value={tab}
      className="transcript-document min-h-0 flex-1 gap-0"
      onValueChange={(next) => (next === 'summary' || next === 'transcript') && onTabChange(next)}
    >
      <div className="mx-auto w-full max-w-180 px-6 pt-3">
        <div className="flex flex-col gap-2 border-b border-border pb-2.5">
          <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
            {hasTabs ? (
              <TabsList className="transcript-tabs">
                <TabsTrigger value="summary">{audioSummaryTab()}</TabsTrigger>
                <TabsTrigger value="transcript">{transcriptLabel()}</TabsTrigger>
              </TabsList>
            ) : (
              meta
            )}
            {tab === 'transcript' && tools}
          </div>
          {hasTabs && meta}
        </div>
      </div>
      <TabsPanel value="summary" className={PANEL}>
        <NoteSurfaceBody bottomInset={`${list.bottomInset}px`}>
          <AudioSummaryView summary={summary} />
        </NoteSurfaceBody>
      </TabsPanel>
      <TabsPanel value="transcript" role={hasTabs ? 'tabpanel' : undefined} tabIndex={-1} className={PANEL}>
        {tab === 'transcript' && transcript}
      </TabsPanel>
    </Tabs>
  )
}
