import { useEffect, useState } from 'react'
import { type AudioInputDevice, listAudioInputDevices } from '#renderer/foundation/browser/microphone'

const SAMPLE_INTERVAL_MS = 50
const FALL_PER_SAMPLE = 0.06
// A quiet room lies below the first value, ordinary speech around -25 dB, shouting near the second.
const SILENT_DECIBELS = -56
const FULL_DECIBELS = -4

/** Chromium lists the system's choice a second time under these ids. */
const ALIAS_DEVICE_IDS = ['default', 'communications']

function readLevel(analyser: AnalyserNode): number {
  const samples = new Float32Array(analyser.fftSize)
  analyser.getFloatTimeDomainData(samples)
  const decibels = 10 * Math.log10(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length)
  return Math.max(0, (decibels - SILENT_DECIBELS) / (FULL_DECIBELS - SILENT_DECIBELS))
}

async function listMicrophones(): Promise<AudioInputDevice[]> {
  const devices = await listAudioInputDevices()
  return devices.filter(({ deviceId, label }) => label !== '' && !ALIAS_DEVICE_IDS.includes(deviceId))
}

/** Reports the microphone's level until the signal is aborted. An unknown name means the default microphone. */
async function listen(name: string | null, signal: AbortSignal, onLevel: (level: number) => void): Promise<void> {
  const device = (await listMicrophones()).find(({ label }) => label === name)
  if (signal.aborted) return
  // Without processing, the meter shows what the recorder will get.
  const raw = { autoGainControl: false, echoCancellation: false, noiseSuppression: false }
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: { ...raw, deviceId: device && { exact: device.deviceId } },
  })
  const context = new AudioContext()
  const analyser = new AnalyserNode(context)
  context.createMediaStreamSource(stream).connect(analyser)
  const timer = setInterval(() => onLevel(readLevel(analyser)), SAMPLE_INTERVAL_MS)

  function stop(): void {
    clearInterval(timer)
    for (const track of stream.getTracks()) track.stop()
    void context.close()
  }
  if (signal.aborted) stop()
  else signal.addEventListener('abort', stop)
}

/** The connected microphones and the level of the chosen one. The microphone is open only while `active`. */
export function useMicrophonePreview(active: boolean, selectedDeviceName: string | null) {
  const [names, setNames] = useState<readonly string[] | null>(null)
  const [level, setLevel] = useState(0)
  const [hasFailed, setFailed] = useState(false)

  useEffect(() => {
    if (!active) return
    let run = new AbortController()

    async function start(): Promise<void> {
      run.abort()
      run = new AbortController()
      const { signal } = run
      const isOpen = await listen(selectedDeviceName, signal, (next) =>
        setLevel((last) => Math.max(next, last - FALL_PER_SAMPLE)),
      ).then(
        () => true,
        () => false,
      )
      // Devices have names only once access was granted, so they are listed after the microphone has opened.
      const devices = await listMicrophones().catch(() => [])
      if (signal.aborted) return
      setFailed(!isOpen)
      setNames([...new Set(devices.map(({ label }) => label))])
    }

    void start()
    navigator.mediaDevices.addEventListener('devicechange', start)
    return () => {
      navigator.mediaDevices.removeEventListener('devicechange', start)
      run.abort()
      setLevel(0)
    }
  }, [active, selectedDeviceName])

  return { names, level, hasFailed }
}
