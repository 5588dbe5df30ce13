import { useState } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import * as m from '#renderer/messages/calendar'
import { ConfirmActions } from '#renderer/ui/confirm-dialog'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { RadioGroup, RadioRow } from '../cards/card-controls'
import { eventSelector, useDimmed } from '../drag/drag-visuals'
import { eventTitle } from '../event-look'
import type { CalendarEvent } from '../model/calendar-event'
import { clientTargetId } from '../model/event-identity'
import { useCalendarSession } from '../page/calendar-session'
import type { ScopeRequest } from './scope-chooser'
import { isInScope } from './series-patch'

const SCOPE_NAMES = { single: m.calendarScopeSingle, following: m.calendarScopeFollowing, all: m.calendarScopeAll }

export function EditScopeHost({ events }: { events: readonly CalendarEvent[] }) {
  const request = useStore(useCalendarSession().scopeChooser.request)
  return (
    request && <EditScopeDialog key={request.mode + clientTargetId(request.target)} request={request} events={events} />
  )
}

function EditScopeDialog({ request, events }: { request: ScopeRequest; events: readonly CalendarEvent[] }) {
  const { mode, target, timeChanged, scopes, answer } = request
  const [editScope, setEditScope] = useState(scopes[0] ?? 'single')
  const focusReturn = useFocusReturn()
  const isDelete = mode === 'delete'
  const title = isDelete ? m.calendarScopeDeleteTitle() : m.calendarScopeEditTitle()
  // The grid shows which other occurrences the choice reaches.
  const others = events.filter((event) => event !== target && isInScope(event, target, { editScope }))
  useDimmed(others.map((event) => eventSelector(clientTargetId(event))).join())

  return (
    <Dialog open onOpenChange={() => answer(null)}>
      <DialogContent className="text-row" {...focusReturn}>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription className="line-clamp-2">{eventTitle(target)}</DialogDescription>
        </DialogHeader>
        <RadioGroup
          aria-label={title}
          className="flex flex-col"
          onKeyDownCapture={(event) => {
            if (event.key !== 'Enter') return
            event.preventDefault()
            answer(editScope)
          }}
        >
          {scopes.map((scope) => (
            <RadioRow
              key={scope}
              checked={scope === editScope}
              label={SCOPE_NAMES[scope]()}
              dataTestId={`edit-scope-${scope}`}
              onClick={() => setEditScope(scope)}
            />
          ))}
        </RadioGroup>
        {timeChanged && (
          <p className={`text-xs text-muted-foreground ${editScope === 'single' ? 'invisible' : ''}`}>
            {m.calendarScopeMoved()}
          </p>
        )}
        <DialogFooter>
          <ConfirmActions
            confirmLabel={isDelete ? m.calendarDelete() : m.calendarSave()}
            confirmVariant={isDelete ? 'destructive' : 'default'}
            onCancel={() => answer(null)}
            onConfirm={() => answer(editScope)}
          />
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
