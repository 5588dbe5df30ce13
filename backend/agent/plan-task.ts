import { DAY_MS } from '#shared/calendar-domain/day'
import { writeEvent } from './next-run'

const WEEKDAYS = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'] as const
const PARTS_OF_DAY = { morning: 8, noon: 12, evening: 19, night: 21 } as const

interface TaskPlan {
  readonly title: string
  readonly prompt: string
  readonly rule: string
  /** "Every Monday at 9:00" */
  readonly summary: string
}

/** False for a task's own prompt, which begins with "Remind me:". */
export function asksForTask(question: string): boolean {
  return /\bremind me\b(?!:)/i.test(question) && /\b(every|daily|weekly|tomorrow|today|at \d)/i.test(question)
}

/** Understands requests such as "Remind me every Monday at 9 to plan the week". */
export function planTask(question: string, timeZone: string, nowMs: number): TaskPlan {
  const text = question.toLowerCase()
  const time = readTime(text)
  const cycle = readCycle(text)
  const isToday = cycle !== null || text.includes('today')
  const what = /\b(?:to|that|about)\s+(.+)$/is.exec(question)?.[1] ?? question
  const prompt = what.trim().replace(/[.!]$/, '')
  return {
    title: `${prompt.charAt(0).toUpperCase()}${prompt.slice(1)}`.slice(0, 80),
    prompt: `Remind me: ${prompt}.`,
    rule: writeEvent(isToday ? nowMs : nowMs + DAY_MS, { ...time, timeZone, rule: cycle?.rule }),
    summary: `${cycle?.name ?? (isToday ? 'Once, today' : 'Once, tomorrow')} at ${time.hour}:${String(time.minute).padStart(2, '0')}`,
  }
}

function readTime(text: string): { hour: number; minute: number } {
  const [, hour, minute = '0', half] = /\bat (\d{1,2})(?::(\d\d))?\s*(am|pm)?/.exec(text) ?? []
  if (hour !== undefined) {
    const isAfternoon = half === 'pm' && Number(hour) < 12
    return { hour: Math.min(23, Number(hour) + (isAfternoon ? 12 : 0)), minute: Math.min(59, Number(minute)) }
  }
  const part = Object.entries(PARTS_OF_DAY).find(([name]) => text.includes(name))
  return { hour: part?.[1] ?? 9, minute: 0 }
}

function readCycle(text: string): { rule: string; name: string } | null {
  const days = WEEKDAYS.filter((day) => text.includes(day))
  if (text.includes('every') && days.length > 0) {
    const names = days.map((day) => day.charAt(0).toUpperCase() + day.slice(1)).join(' and ')
    return { rule: `FREQ=WEEKLY;BYDAY=${days.map((day) => day.slice(0, 2).toUpperCase())}`, name: `Every ${names}` }
  }
  if (/\b(every hour|hourly)\b/.test(text)) return { rule: 'FREQ=HOURLY', name: 'Every hour' }
  if (/\b(every month|monthly)\b/.test(text)) return { rule: 'FREQ=MONTHLY;BYMONTHDAY=1', name: 'Monthly on day 1' }
  if (/\b(every week|weekly)\b/.test(text)) return { rule: 'FREQ=WEEKLY;BYDAY=MO', name: 'Every Monday' }
  return /\bevery\b|\bdaily\b/.test(text) ? { rule: 'FREQ=DAILY', name: 'Every day' } : null
}
