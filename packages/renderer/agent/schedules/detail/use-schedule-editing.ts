import { useRef, useState } from 'react'
import { useMinuteClock } from '#renderer/foundation/browser/use-minute-clock'
import type { ScheduledTask } from '#shared/backend-api/agent-schedules'
import { deviceTimeZone } from '#shared/calendar-domain/zoned-time'
import { applyPicker, readPickers, type SchedulePicker, type SchedulePickers } from '../schedule-pickers'
import { toScheduleDate } from '../schedule-rrule'
import type { UpdateTask } from './task-detail'

/** The pickers of a task's schedule. What was picked is saved when its picker closes. */
export function useScheduleEditing(task: ScheduledTask, onUpdate: UpdateTask) {
  const now = useMinuteClock()
  const today = toScheduleDate(new Date(now))
  /** The text that is being saved. The next change builds on it, or it would undo the one before. */
  const [savingRule, setSavingRule] = useState<string | null>(null)
  const lastSave = useRef<Promise<unknown>>(Promise.resolve())
  const [openPicker, setOpenPicker] = useState<SchedulePicker | null>(null)
  const [draft, setDraft] = useState<SchedulePickers | null>(null)

  const rule = savingRule ?? task.rule
  const saved = readPickers(rule, today)
  const picked = draft ?? saved

  function save(picker: SchedulePicker, next: SchedulePickers): void {
    const patched = applyPicker(rule, picker, next, { today, timeZone: deviceTimeZone() })
    if (patched === undefined) return
    setSavingRule(patched)
    const save = lastSave.current
      .then(() => onUpdate(task, { rule: patched }))
      // The failure is shown where it is handled, and the saved schedule appears again.
      .catch(() => {})
      .then(() => {
        if (lastSave.current === save) setSavingRule(null)
      })
    lastSave.current = save
  }

  return {
    rule,
    today,
    now,
    saved,
    picked,
    openPicker,

    change: (fields: Partial<SchedulePickers>) => setDraft({ ...picked, ...fields }),

    onOpenChange(picker: SchedulePicker, open: boolean): void {
      setOpenPicker(open ? picker : null)
      setDraft(null)
      if (!open && draft !== null) save(picker, draft)
    },

    /** For a picker in which one choice says everything. */
    choose(picker: SchedulePicker, fields: Partial<SchedulePickers>): void {
      setOpenPicker(null)
      setDraft(null)
      save(picker, { ...picked, ...fields })
    },
  }
}
