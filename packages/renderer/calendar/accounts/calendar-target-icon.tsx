import { InterfaceIconCalendar } from '#renderer/icons/interface-icons'
import { ResourceAvatar } from '#renderer/ui/resource-avatar'
import { providerOfTarget } from '../editor/editor-form'
import { type ExternalProvider, PROVIDER_NAMES } from '../model/calendar-event'

const ICON_SIZE = 16

/** A letter stands for the provider: its logo is not ours to ship. */
export function ProviderIcon({ provider }: { readonly provider: ExternalProvider }) {
  return <ResourceAvatar name={PROVIDER_NAMES[provider]} size={ICON_SIZE} className="font-semibold" />
}

/** The mark of a calendar option, by its key. */
export function CalendarTargetIcon({ optionKey }: { readonly optionKey: string }) {
  const provider = providerOfTarget(optionKey)
  return provider ? <ProviderIcon provider={provider} /> : <InterfaceIconCalendar aria-hidden className="size-4" />
}
