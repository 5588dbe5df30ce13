export const MONTH_DRAG_THRESHOLD_PX = 4

interface Press {
  readonly kind: 'create' | 'move'
  readonly day: string
  readonly eventId?: string
  readonly readOnly?: boolean
}

interface Point {
  readonly x: number
  readonly y: number
}

export type MonthDayGesture =
  | { readonly phase: 'idle' }
  | ({ readonly phase: 'pending'; readonly startPoint: Point } & Press)
  | { readonly phase: 'movingDays'; readonly eventId: string; readonly day: string; readonly originDay: string }
  | { readonly phase: 'draft'; readonly day: string }

export type MonthDayGestureEvent =
  | ({ readonly type: 'POINTER_DOWN' } & Press & Point)
  | ({ readonly type: 'POINTER_MOVE'; readonly day: string } & Point)
  | { readonly type: 'POINTER_UP' | 'CANCEL' | 'COMMIT_DRAFT' | 'DISCARD_DRAFT' }

export const IDLE_GESTURE: MonthDayGesture = { phase: 'idle' }

/** POINTER_UP ends a move, so a caller that commits it reads the state first. */
export function reduceMonthDayGesture(state: MonthDayGesture, event: MonthDayGestureEvent): MonthDayGesture {
  switch (event.type) {
    case 'POINTER_DOWN': {
      const { kind, day, eventId, readOnly, x, y } = event
      return { phase: 'pending', kind, day, startPoint: { x, y }, eventId, ...(readOnly && { readOnly }) }
    }
    case 'POINTER_MOVE':
      return handleMove(state, event)
    case 'POINTER_UP':
      if (state.phase === 'pending' && state.kind === 'create') return { phase: 'draft', day: state.day }
      return state.phase === 'pending' || state.phase === 'movingDays' ? IDLE_GESTURE : state
    default:
      return IDLE_GESTURE
  }
}

function handleMove(state: MonthDayGesture, { x, y, day }: Point & { day: string }): MonthDayGesture {
  if (state.phase === 'movingDays') return day === state.day ? state : { ...state, day }
  if (state.phase !== 'pending' || state.kind === 'create') return state
  if (Math.hypot(x - state.startPoint.x, y - state.startPoint.y) < MONTH_DRAG_THRESHOLD_PX) return state
  if (state.eventId === undefined || state.readOnly) return IDLE_GESTURE
  return { phase: 'movingDays', eventId: state.eventId, day, originDay: state.day }
}
