import { useQuery } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import * as m from '#renderer/messages/calendar'
import { BARE_FIELD } from '../cards/card-controls'
import { SuggestionField } from '../cards/suggestion-field'
import { placeSearchQuery } from '../data/calendar-queries'
import type { LocationGeo } from '../model/calendar-event'
import { useCalendarSession } from '../page/calendar-session'

const SEARCH_DELAY_MS = 300

interface LocationFieldProps {
  location: string
  onChange: (place: { location: string; locationGeo: LocationGeo | null }) => void
}

/** Free text. Places that match it are offered; a failed search only means that there are none. */
export function LocationField({ location, onChange }: LocationFieldProps) {
  const { token } = useCalendarSession()
  const [isComposing, setComposing] = useState(false)
  const [typed, setTyped] = useState('')
  const [keyword, setKeyword] = useState('')
  const { data: places = [] } = useQuery(placeSearchQuery(keyword, token))

  useEffect(() => {
    if (isComposing) return
    const timer = setTimeout(() => setKeyword(typed.trim()), SEARCH_DELAY_MS)
    return () => clearTimeout(timer)
  }, [typed, isComposing])

  const suggestions = (keyword === '' || typed === '' ? [] : places).map((place) => ({
    key: JSON.stringify(place),
    content: (
      <span className="flex min-w-0 flex-col">
        <span className="truncate">{place.name}</span>
        <span className="truncate text-xs text-muted-foreground">{place.address}</span>
      </span>
    ),
    choose: () => onChange({ location: place.name ?? place.address ?? location, locationGeo: place }),
  }))

  return (
    <SuggestionField
      aria-label={m.calendarLocation()}
      placeholder={m.calendarLocation()}
      value={location}
      suggestions={suggestions}
      onCompositionStart={() => setComposing(true)}
      onCompositionEnd={() => setComposing(false)}
      onType={(text) => {
        setTyped(text)
        onChange({ location: text, locationGeo: null })
      }}
      className={BARE_FIELD}
    />
  )
}
