import { useState } from 'react'
import * as m from '#renderer/messages/calendar-recurrence'
import { DropdownMenuItem, DropdownMenuSeparator } from '#renderer/ui/dropdown-menu'
import { ChoiceChip } from '../cards/card-controls'
import { describeRecurrenceRule, recurrencePresets } from '../series/describe-rule'
import { CustomRecurrenceDialog } from './custom-recurrence-dialog'
import type { CalendarEditorForm } from './editor-form'
import { seriesStartOf } from './form-changes'

export function RecurrenceChip({ form, onChange }: { form: CalendarEditorForm; onChange: (rule: string) => void }) {
  const [isCustomizing, setCustomizing] = useState(false)
  const { recurrenceRule, recurrenceInSubset } = form
  const start = seriesStartOf(form)
  const context = { recurrenceInSubset, fallbackDay: start.day, timeZone: start.timeZone }
  return (
    <>
      <ChoiceChip
        testId="event-recurrence-trigger"
        label={describeRecurrenceRule(recurrenceRule, context)}
        muted={recurrenceRule === ''}
        value={recurrenceRule}
        options={recurrencePresets(start.day)}
        onChange={onChange}
      >
        <DropdownMenuSeparator />
        <DropdownMenuItem onClick={() => setCustomizing(true)}>{m.repeatCustom()}</DropdownMenuItem>
      </ChoiceChip>
      {isCustomizing && (
        <CustomRecurrenceDialog
          ruleText={recurrenceRule}
          start={start}
          onDone={onChange}
          onClose={() => setCustomizing(false)}
        />
      )}
    </>
  )
}
