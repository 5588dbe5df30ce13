import { useState } from 'react'
import { DevEngineSelector } from '#renderer/settings/dev-engine-selector'
import { VocabularyOptionPicker } from '#renderer/voice-input/settings/vocabulary/pickers'
import { Plate, Row } from './plate'

const OPTIONS = [
  { value: 'general', label: 'General' },
  { value: 'medicine', label: 'Medicine' },
  { value: 'law', label: 'Law' },
]

export function SettingsPlate() {
  const [option, setOption] = useState('general')
  const [engine, setEngine] = useState('v2')
  return (
    <Plate title="Settings controls" className="col-span-5">
      <Row label="Option">
        <VocabularyOptionPicker options={OPTIONS} value={option} onChange={setOption} />
      </Row>
      <Row label="Engine">
        <DevEngineSelector engine={engine} onSelect={setEngine} />
      </Row>
    </Plate>
  )
}
