import { type ChannelBinding, listChannelBindings } from '#shared/backend-api/channels'
import { type Contact, listContacts } from '#shared/backend-api/contacts'
import { type AgentMemory, listMemories } from '#shared/backend-api/memory'
import { getUsageDetail, type UsageRecord } from '#shared/backend-api/usage'
import { answer, type KitScreen } from './scene'

const contactsOf = (...contacts: Contact[]) => ({ backend: [answer(listContacts, contacts)] })
const memoriesOf = (...memories: AgentMemory[]) => ({ backend: [answer(listMemories, memories)] })
const usageOf = (...records: UsageRecord[]) => ({
  backend: [answer(getUsageDetail, { records, total: records.length })],
})
const channelsOf = (bindings: Record<string, ChannelBinding>) => ({ backend: [answer(listChannelBindings, bindings)] })

export const SETTINGS_SCREENS = {
  contacts: {
    route: '/settings?section=contacts',
    empty: contactsOf(),
    full: contactsOf(
      { contactId: 'joost', name: 'Joost van den Berg', email: 'joost@example.com', noteCount: 3 },
      { contactId: 'marit', name: 'Marit', phone: '+47 555 01 23', notes: 'Lends us the projector.' },
    ),
  },
  memory: {
    route: '/settings?section=memory',
    empty: memoriesOf(),
    full: memoriesOf(
      { id: 'texts', content: 'Wall texts have sixty words at most.', createTime: '2026-05-12T08:00:00Z' },
      { id: 'tone', content: 'Prefers short answers without greetings.', createTime: '2026-05-02T08:00:00Z' },
    ),
  },
  usage: {
    route: '/settings?section=usage',
    empty: usageOf(),
    full: usageOf(
      {
        id: 'chat',
        createTime: Date.parse('2026-05-20T07:00:00Z'),
        feature: 'chat',
        amount: 12,
        sourceTitle: 'An order for the exhibition rooms',
      },
      {
        id: 'gift',
        createTime: Date.parse('2026-05-01T07:00:00Z'),
        feature: 'monthly',
        direction: 'INCOME',
        amount: 500,
      },
    ),
  },
  channels: {
    route: '/settings?section=channel',
    empty: channelsOf({}),
    full: channelsOf({ telegram: { status: 'unbound' }, wechat: { status: 'bound' } }),
  },
} satisfies Record<string, KitScreen>
