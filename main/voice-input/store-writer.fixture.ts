// Writes settings and history continuously in the given folder. It prints what it found there, then each number that
// both have saved.
import path from 'node:path'
import { createHistoryStore } from './history/history-store'
import { createVoiceInputSettingsStore } from './settings/settings-store'

const PADDING = 'x'.repeat(2000)

async function main(userDataFolder: string): Promise<void> {
  // Stdout carries one JSON object per line for the parent to parse, so the log must print nothing
  // there.
  const log = { info() {}, warn() {}, error() {} }
  const settings = createVoiceInputSettingsStore(path.join(userDataFolder, 'voice-input-settings.json'), log)
  const history = createHistoryStore({
    userDataFolder,
    reportWarning() {},
    getAccountId: () => null,
    failedAudio: { deleteAssets: async () => {}, clearAll: async () => {}, pruneOrphans: async () => {} },
  })
  const tell = (line: object) => process.stdout.write(`${JSON.stringify(line)}\n`)

  const found = await settings.loadVoiceInputSettings()
  const { entries, persistence } = await history.historyGetSnapshot()
  // The number stands before the first space: “17 xxx…” gives 17, and an empty history gives 0.
  const newest = Number(entries[0]?.transcribedText.split(' ')[0] ?? 0)
  const isDamaged = persistence.state === 'failed' || found.persistedConfigCorrupted === true
  tell({ settings: Number(found.audioDevice), history: newest, isDamaged })

  // Counting goes on from the history, whose last number may differ from that of the settings if
  // the process died between the two writes.
  for (let number = newest + 1; ; number += 1) {
    history.historyAdd({ type: 'transcription', transcribedText: `${number} ${PADDING}` })
    await Promise.all([
      history.historyFlush(),
      settings.saveVoiceInputSettings({ ...found, audioDevice: String(number) }),
    ])
    // Must stay behind both awaits, as the test demands each number told here from the next run.
    tell({ saved: number })
  }
}

void main(process.argv[2] ?? '')
