import type { ReactNode } from 'react'
import * as m from '#renderer/messages/voice-input-history'
import { voiceResultAssistantTitle } from '#renderer/messages/voice-input-result'
import { ExpandableText } from './expandable-text'
import type { HistoryEntry } from './history-rows'

function Part({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="mt-2 first:mt-0">
      <div className="text-xs text-subtle-foreground">{label}</div>
      {children}
    </div>
  )
}

const FullText = ({ children }: { children: string }) => (
  <p className="text-sm wrap-break-word whitespace-pre-wrap">{children}</p>
)

export function AskAiBody({ entry }: { entry: HistoryEntry }) {
  const { transcribedText, selectedText, aiResult } = entry
  return (
    <>
      <Part label={m.voiceHistoryRequest()}>
        <FullText>{transcribedText}</FullText>
      </Part>
      {selectedText && (
        <Part label={m.voiceHistorySelection()}>
          <ExpandableText
            section="selected_text"
            lines={3}
            text={selectedText}
            className="text-sm text-muted-foreground"
          />
        </Part>
      )}
      {aiResult?.body && (
        <Part label={voiceResultAssistantTitle()}>
          <ExpandableText section="result" lines={4} text={aiResult.body} className="text-sm" />
        </Part>
      )}
    </>
  )
}

export function DictationBody({ entry: { finalText, transcribedText } }: { entry: HistoryEntry }) {
  if (!finalText || finalText === transcribedText) return <FullText>{finalText || transcribedText}</FullText>
  return (
    <>
      <Part label={m.voiceHistoryRawTranscript()}>
        <ExpandableText
          section="raw_transcript"
          lines={3}
          text={transcribedText}
          className="text-sm text-muted-foreground"
        />
      </Part>
      <Part label={m.voiceHistoryFinalText()}>
        <FullText>{finalText}</FullText>
      </Part>
    </>
  )
}
