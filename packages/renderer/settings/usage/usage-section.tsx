import { useEffect, useReducer } from 'react'
import { useServiceHas } from '#renderer/foundation/system-config'
import { settingsUsage } from '#renderer/messages/settings'
import * as m from '#renderer/messages/usage'
import { SettingsSectionBlock } from '#renderer/shell/settings-parts/section-block'
import { UsageFilterBar } from './usage-filter-bar'
import { INITIAL_USAGE_LISTING, reduceUsageListing } from './usage-listing'
import { spansOtherYears } from './usage-range'
import { UsageTable } from './usage-table'
import { useUsageHistory } from './use-usage-history'

export function UsageSection() {
  const [listing, dispatch] = useReducer(reduceUsageListing, INITIAL_USAGE_LISTING)
  const { range, category, page } = listing
  const history = useUsageHistory(listing)
  const { pageCount, total } = history.pagination
  const isBeyondEnd = !history.isLedgerFetching && total > 0 && page > pageCount

  useEffect(() => {
    if (isBeyondEnd) dispatch({ type: 'setPage', page: pageCount })
  }, [isBeyondEnd, pageCount])

  return (
    <SettingsSectionBlock title={settingsUsage()}>
      <div className="flex flex-col gap-3 pt-4 pb-2">
        <h2 className="text-row font-bold">{m.usageHistory()}</h2>
        <UsageFilterBar
          range={range}
          category={category}
          onRangeChange={(next) => dispatch({ type: 'setRange', range: next })}
          onCategoryChange={(next) => dispatch({ type: 'setCategory', category: next })}
        />
      </div>
      <UsageTable
        rows={history.rows}
        pagination={history.pagination}
        hasCredits={useServiceHas('credits')}
        showYear={spansOtherYears(range, new Date())}
        isLoading={history.isLedgerLoading}
        isFetching={history.isLedgerFetching}
        isError={history.isLedgerError}
        onRetry={history.retryLedger}
        onPageChange={(next) => dispatch({ type: 'setPage', page: next })}
        onBodyHeightChange={(bodyHeight) => dispatch({ type: 'measured', bodyHeight })}
      />
    </SettingsSectionBlock>
  )
}
