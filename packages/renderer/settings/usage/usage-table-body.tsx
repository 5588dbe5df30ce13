import type { ReactNode } from 'react'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import { dateText, formatNumber } from '#renderer/messages/date-texts'
import * as m from '#renderer/messages/usage'
import { SettingsLoadErrorRow } from '#renderer/shell/settings-parts/rows'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Skeleton } from '#renderer/ui/skeleton'
import type { UsageRecord } from '#shared/backend-api/usage'
import { USAGE_ROW_HEIGHT } from './usage-listing'

const TIME = { month: 'short', day: 'numeric', hour: 'numeric', minute: 'numeric' } as const
const timeText = dateText(TIME)
const timeWithYearText = dateText({ ...TIME, year: 'numeric' })

const FEATURES: Readonly<Record<string, () => string>> = {
  chat: m.usageChat,
  transcription: m.usageTranscription,
  dictation: m.usageDictation,
  monthly: m.usageMonthlyCredits,
}
const TIERS: Readonly<Record<string, string>> = { lite: 'Lite', pro: 'Pro', max: 'Max' }

/** Features that this version does not know keep the backend's name. */
function featureLabel({ feature, tier }: UsageRecord, hasCredits: boolean): string {
  const name = FEATURES[feature]?.() ?? feature
  return tier && hasCredits ? `${name} · ${TIERS[tier] ?? tier}` : name
}

interface UsageTableBodyProps {
  readonly rows: readonly UsageRecord[]
  readonly total: number
  readonly pageSize: number
  readonly hasCredits: boolean
  readonly showYear: boolean
  readonly isLoading: boolean
  readonly isError: boolean
  readonly onRetry: () => void
}

export function UsageTableBody(props: UsageTableBodyProps) {
  const { rows, total, pageSize, hasCredits, showYear, isLoading, isError, onRetry } = props
  const height = pageSize * USAGE_ROW_HEIGHT
  if (isError) {
    return (
      <UsageTableMessageRow {...{ height, hasCredits }}>
        <SettingsLoadErrorRow onRetry={onRetry} />
      </UsageTableMessageRow>
    )
  }
  if (isLoading)
    return [...Array(pageSize).keys()].map((index) => <PlaceholderRow key={index} {...{ index, hasCredits }} />)
  if (total === 0) return <UsageTableMessageRow {...{ height, hasCredits }}>{m.usageEmpty()}</UsageTableMessageRow>
  return rows.map((row) => <UsageRow key={row.id} {...{ row, hasCredits, showYear }} />)
}

interface MessageRowProps extends Pick<UsageTableBodyProps, 'hasCredits'> {
  readonly children: ReactNode
  readonly height: number
}

function UsageTableMessageRow({ children, height, hasCredits }: MessageRowProps) {
  return (
    <tr style={{ height }}>
      <td colSpan={hasCredits ? 4 : 3} className="text-muted-foreground">
        {/* In the middle of what is visible of a table that scrolls. */}
        <div className="sticky start-0 flex w-[100cqw] justify-center">{children}</div>
      </td>
    </tr>
  )
}

const CELL = 'truncate px-2'

interface UsageRowProps extends Pick<UsageTableBodyProps, 'hasCredits' | 'showYear'> {
  readonly row: UsageRecord
}

function UsageRow({ row, hasCredits, showYear }: UsageRowProps) {
  const locale = getCurrentLocale()
  const isIncome = row.direction === 'INCOME'
  const source = row.sourceTitle || m.usageNoSource()
  const feature = featureLabel(row, hasCredits)
  return (
    <tr className={joinClassNames('h-9', row.muted && 'text-muted-foreground')}>
      <td className={`${CELL} ps-0 tabular-nums`}>
        {(showYear ? timeWithYearText : timeText)(row.createTime, locale)}
      </td>
      <td title={feature} className={CELL}>
        {feature}
      </td>
      {hasCredits && (
        <td
          className={joinClassNames(
            CELL,
            'text-end tabular-nums',
            isIncome && !row.muted && 'font-medium text-brand-green',
          )}
        >
          {isIncome && '+'}
          {formatNumber(row.amount, locale)}
        </td>
      )}
      <td title={source} className={`${CELL} pe-0`}>
        {source}
      </td>
    </tr>
  )
}

const SOURCE_WIDTHS = ['w-4/5', 'w-3/5', 'w-2/3', 'w-1/2']

function PlaceholderRow({ index, hasCredits }: { index: number; hasCredits: boolean }) {
  const style = { animationDelay: `${index * 40}ms` }
  return (
    <tr className="h-9">
      <td className="pe-2">
        <Skeleton className="h-3 w-4/5" style={style} />
      </td>
      <td className="px-2">
        <Skeleton className="h-3 w-3/5" style={style} />
      </td>
      {hasCredits && (
        <td className="px-2">
          <Skeleton className="ms-auto h-3 w-2/5" style={style} />
        </td>
      )}
      <td className="ps-2">
        <Skeleton className={`h-3 ${SOURCE_WIDTHS[index % SOURCE_WIDTHS.length]}`} style={style} />
      </td>
    </tr>
  )
}
