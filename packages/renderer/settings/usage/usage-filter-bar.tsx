import * as m from '#renderer/messages/usage'
import { USAGE_CATEGORIES, type UsageCategory } from '#shared/backend-api/usage'
import { RANGE_PRESETS, type RangePreset, type UsageRange } from './usage-range'
import { UsageRangePicker } from './usage-range-picker'
import { UsageSegmentedControl } from './usage-segmented-control'

const PRESET_LABELS: Readonly<Record<RangePreset, () => string>> = {
  week: () => m.usageLastDays({ count: 7 }),
  month: () => m.usageLastDays({ count: 30 }),
  quarter: () => m.usageLastDays({ count: 90 }),
  all: m.usageAllTime,
}

const CATEGORY_LABELS: Readonly<Record<UsageCategory, () => string>> = {
  all: m.usageEverything,
  chat: m.usageChat,
  transcription: m.usageTranscription,
  dictation: m.usageDictation,
}

interface UsageFilterBarProps {
  readonly range: UsageRange
  readonly category: UsageCategory
  readonly onRangeChange: (range: UsageRange) => void
  readonly onCategoryChange: (category: UsageCategory) => void
}

export function UsageFilterBar({ range, category, onRangeChange, onCategoryChange }: UsageFilterBarProps) {
  return (
    <div className="flex flex-wrap items-center gap-2">
      <UsageSegmentedControl
        name="usage-preset"
        ariaLabel={m.usagePeriod()}
        value={range.kind === 'preset' ? range.preset : undefined}
        options={RANGE_PRESETS.map((preset) => ({ value: preset, label: PRESET_LABELS[preset]() }))}
        onChange={(preset) => onRangeChange({ kind: 'preset', preset })}
      />
      <UsageSegmentedControl
        name="usage-category"
        ariaLabel={m.usageCategory()}
        value={category}
        options={USAGE_CATEGORIES.map((each) => ({ value: each, label: CATEGORY_LABELS[each]() }))}
        onChange={onCategoryChange}
      />
      <UsageRangePicker range={range} onRangeChange={onRangeChange} />
    </div>
  )
}
