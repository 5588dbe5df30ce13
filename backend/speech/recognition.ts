import type { Purpose } from '../recogniser/protocol'

/** A sentence or two, with its time from the start of the audio. */
export interface Passage {
  /** A partial text is replaced by later ones with the same start. */
  readonly state: 'partial' | 'final'
  /** Empty when it was no speech after all. */
  readonly text: string
  readonly startMs: number
  readonly endMs: number
}

export interface ListenOptions {
  readonly purpose: Purpose
  /** As a client names it, such as "en" or "zh-Hant". Without one it is found out. */
  readonly language?: string | null | undefined
  /** Somebody who dictates has chosen it. Otherwise it is a guess. */
  readonly isLanguageChosen?: boolean | undefined
  /** The languages that the same person has dictated in lately. */
  readonly spoken?: readonly string[]
  /** Called when it is certain which language is spoken. */
  onLanguage?(language: string): void
  /** Only captions get partial texts. */
  onPassage?(passage: Passage): void
}

/** Speech that is recognised while it arrives: 16-bit mono PCM at 16 kHz. */
export interface Recognition {
  write(pcm: Uint8Array): void
  /** For audio that arrives faster than it was spoken: resolves when the recogniser has nearly caught up. */
  hasRoom(): Promise<void>
  /** The text, empty when nothing was recognised; null when the recogniser cannot work here. Rejects when it fails. */
  finish(): Promise<string | null>
  cancel(): void
}
