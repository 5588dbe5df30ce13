import type { ReactNode } from 'react'
import type { VocabularyCandidate } from './validate-words'

interface VocabularyWordChipProps extends Pick<VocabularyCandidate, 'word' | 'status'> {
  /** Shown after the word. */
  readonly children?: ReactNode
}

export function VocabularyWordChip({ word, status, children }: VocabularyWordChipProps) {
  const look =
    status === 'valid' ? 'border-border bg-background' : 'border-destructive/50 bg-destructive-tint/10 text-destructive'
  return (
    <li
      data-status={status}
      className={`flex h-6.5 max-w-60 items-center gap-0.5 rounded-full border px-2.5 text-xs ${look}`}
    >
      <span title={word} className="truncate">
        {word}
      </span>
      {children}
    </li>
  )
}
