import { createExternalStore } from '#renderer/foundation/browser/external-store'
import { type BufferedRange, createPlaybackClock, type PlaybackClockSnapshot } from './playback-clock'
import { createPlaybackDownmix, type PlaybackDownmix } from './playback-downmix'

interface AudioPlaybackOptions {
  readonly startSeconds: number
  /** Read only when loading starts: a signed URL changes with every read of the note, and playback must go on. */
  getUrl(): string
  /** Never rejects. */
  renewUrl(): Promise<string>
  onFailure(): void
}

interface LoadedMedia {
  readonly element: HTMLAudioElement
  readonly listening: AbortController
  /** Only audio that was fetched with CORS can enter an audio graph. */
  readonly canMix: boolean
  downmix?: PlaybackDownmix
}

export type AudioPlayback = ReturnType<typeof createAudioPlayback>

const CLOCK_EVENTS = ['timeupdate', 'progress', 'waiting', 'playing', 'canplay', 'seeked', 'suspend']

function readRanges({ buffered }: HTMLMediaElement): BufferedRange[] {
  return Array.from({ length: buffered.length }, (_, index) => [buffered.start(index), buffered.end(index)])
}

/** Plays one audio. The clock holds what the user asked for, so it carries over when the media has to be loaded again. */
export function createAudioPlayback({ startSeconds, getUrl, renewUrl, onFailure }: AudioPlaybackOptions) {
  const clock = createPlaybackClock()
  /** In seconds; 0 until the media has told it. */
  const duration = createExternalStore(0)
  let media: LoadedMedia | undefined
  /** Where the last error happened. An error at another position gets a new URL again. */
  let failure: { readonly seconds: number; readonly count: number } | undefined

  const update = (changes: Partial<PlaybackClockSnapshot>) => clock.update({ ...clock.getSnapshot(), ...changes })
  update({ currentTime: startSeconds })

  function readElement(element: HTMLAudioElement): void {
    if (element.readyState === element.HAVE_NOTHING || element.error !== null) return
    const isBuffering = clock.getSnapshot().isPlaying && element.readyState < element.HAVE_FUTURE_DATA
    update({ currentTime: element.currentTime, isBuffering, bufferedRanges: readRanges(element) })
  }

  function load(url: string, canMix = true): void {
    unload()
    const element = new Audio()
    const loaded = { element, canMix, listening: new AbortController() }
    const on = (type: string, listener: () => void) =>
      element.addEventListener(type, listener, { signal: loaded.listening.signal })
    for (const type of CLOCK_EVENTS) on(type, () => readElement(element))
    on('durationchange', () => Number.isFinite(element.duration) && duration.set(element.duration))
    // The media keys reach the element directly.
    on('play', () => !element.paused && update({ isPlaying: true }))
    on('pause', () => element.paused && element.error === null && update({ isPlaying: false, isBuffering: false }))
    on('error', () => void recover(loaded))

    const { currentTime, playbackRate, isPlaying } = clock.getSnapshot()
    Object.assign(element, { crossOrigin: canMix ? 'anonymous' : null, preload: 'metadata', src: url })
    Object.assign(element, { currentTime, playbackRate, defaultPlaybackRate: playbackRate })
    media = loaded
    if (isPlaying) start(loaded)
  }

  function unload(): void {
    if (media === undefined) return
    const { element, listening, downmix } = media
    media = undefined
    listening.abort()
    element.removeAttribute('src')
    element.load()
    downmix?.close()
  }

  function start(loaded: LoadedMedia): void {
    if (loaded.canMix) loaded.downmix ??= createPlaybackDownmix(loaded.element)
    loaded.downmix?.resume()
    update({ isPlaying: true, isBuffering: loaded.element.readyState < loaded.element.HAVE_FUTURE_DATA })
    // A pause rejects it too, and media errors arrive as an event.
    loaded.element.play().catch(({ name }: DOMException) => name === 'NotAllowedError' && pause())
  }

  /** Tries a new URL, then, for media that has never loaded, a host without CORS headers. */
  async function recover(failed: LoadedMedia): Promise<void> {
    const { currentTime: seconds, isPlaying } = clock.getSnapshot()
    const count = failure !== undefined && Math.abs(failure.seconds - seconds) < 1 ? failure.count + 1 : 1
    failure = { seconds, count }
    update({ isBuffering: isPlaying })
    const url = count === 1 ? await renewUrl() : failed.element.src
    if (media !== failed) return
    if (count === 1) load(url, failed.canMix)
    else if (failed.canMix && duration.get() === 0) load(url, false)
    else giveUp()
  }

  function giveUp(): void {
    const { isPlaying } = clock.getSnapshot()
    failure = undefined
    unload()
    update({ isPlaying: false, isBuffering: false, bufferedRanges: [] })
    if (isPlaying) onFailure()
  }

  function play(): void {
    if (media === undefined) load(getUrl())
    if (media !== undefined) start(media)
  }

  function pause(): void {
    media?.element.pause()
    update({ isPlaying: false, isBuffering: false })
  }

  return {
    clock,
    duration,
    play,
    pause,
    toggle: () => (clock.getSnapshot().isPlaying ? pause() : play()),

    seek(seconds: number): void {
      const currentTime = Math.max(0, Math.min(seconds, duration.get() || seconds))
      if (media !== undefined) media.element.currentTime = currentTime
      update({ currentTime })
    },

    setRate(playbackRate: number): void {
      if (media !== undefined) media.element.playbackRate = playbackRate
      update({ playbackRate })
    },

    /** Starts loading, and returns the function that stops playback and releases the media. */
    open(): () => void {
      if (getUrl() !== '') load(getUrl())
      return unload
    },
  }
}
