import { memo } from 'react'
import { getCurrentLocale } from '#renderer/messages/current-locale'
import * as m from '#renderer/messages/file-preview'
import { Tabs, TabsList, TabsPanel, TabsTrigger } from '#renderer/ui/tabs'
import { askWorker } from '../ask-worker'
import { PreviewScroller } from '../preview-scroller'
import {
  PreviewCutNotice,
  PreviewEmptyState,
  PreviewErrorState,
  PreviewLoadingState,
  PreviewNotice,
} from '../preview-states'
import { useGrowingCount } from '../use-growing-count'
import { useParsedFile } from '../use-parsed-file'
import type { Sheet, SheetRow } from './read-sheets'
import './sheet-table.css'

const ROW_NUMBER_WIDTH_PX = 44
const ROW_HEIGHT_PX = 28
const BLOCKS_PER_FRAME = 2

function readInWorker(bytes: ArrayBuffer, signal: AbortSignal, url: string): Promise<Sheet[]> {
  const worker = new Worker(new URL('./workbook.worker.ts', import.meta.url), { type: 'module' })
  const language = getCurrentLocale()
  // Figures are written otherwise in Mexico than in Spain.
  const locale = navigator.language.startsWith(language) ? navigator.language : language
  return askWorker(worker, { bytes, url, locale }, signal)
}

export function XlsxPreview({ url }: { url: string }) {
  const { status, data: sheets, refusal } = useParsedFile(url, readInWorker)
  if (sheets === null) return status === 'loading' ? <PreviewLoadingState /> : <PreviewErrorState refusal={refusal} />
  const [first] = sheets
  if (sheets.length === 1 && first !== undefined) return <SheetTable sheet={first} />
  return (
    <Tabs defaultValue={first?.name} className="size-full gap-0">
      {sheets.map((sheet) => (
        <TabsPanel key={sheet.name} value={sheet.name} tabIndex={-1} className="min-h-0 flex-1">
          <SheetTable sheet={sheet} />
        </TabsPanel>
      ))}
      <div className="shrink-0 overflow-x-auto border-t border-border p-1.5">
        <TabsList aria-label={m.previewSheets()}>
          {sheets.map(({ name }) => (
            <TabsTrigger key={name} value={name} className="h-6 text-xs">
              {name}
            </TabsTrigger>
          ))}
        </TabsList>
      </div>
    </Tabs>
  )
}

function SheetTable({ sheet }: { sheet: Sheet }) {
  const { name, columns, blocks, isCut, hasCharts, hasOpenFormulas } = sheet
  const shownCount = useGrowingCount(blocks.length, BLOCKS_PER_FRAME)
  const widths = [ROW_NUMBER_WIDTH_PX, ...columns.map(({ width }) => width)]
  const style = {
    width: widths.reduce((sum, width) => sum + width),
    '--sheet-columns': widths.map((width) => `${width}px`).join(' '),
  }

  if (blocks.length === 0)
    return <PreviewEmptyState>{hasCharts ? m.previewChartsMissing() : m.previewSheetEmpty()}</PreviewEmptyState>
  return (
    <div className="flex size-full flex-col">
      <div data-selectable="true" className="min-h-0 flex-1">
        <PreviewScroller className="bg-card contain-strict">
          {(zoom) => (
            <table aria-label={name} className="sheet-table" style={{ ...style, zoom }}>
              <thead>
                <tr>
                  <td />
                  {columns.map(({ label }) => (
                    <th key={label} scope="col">
                      {label}
                    </th>
                  ))}
                </tr>
              </thead>
              {blocks.slice(0, shownCount).map((rows) => (
                <RowBlock key={rows[0]?.number} rows={rows} />
              ))}
            </table>
          )}
        </PreviewScroller>
      </div>
      {(isCut || hasCharts || hasOpenFormulas) && (
        <div className="border-t border-border">
          {isCut && <PreviewCutNotice />}
          {hasCharts && <PreviewNotice>{m.previewChartsMissing()}</PreviewNotice>}
          {hasOpenFormulas && <PreviewNotice>{m.previewFormulasOpen()}</PreviewNotice>}
        </div>
      )}
    </div>
  )
}

const RowBlock = memo(function RowBlock({ rows }: { rows: readonly SheetRow[] }) {
  return (
    <tbody style={{ containIntrinsicHeight: `auto ${rows.length * ROW_HEIGHT_PX}px` }}>
      {rows.map(({ number, cells }) => (
        <tr key={number}>
          <th scope="row">{number}</th>
          {cells.map(({ column, text, isNumeric, rowSpan, colSpan }) => (
            <td
              key={column}
              rowSpan={rowSpan}
              colSpan={colSpan}
              style={rowSpan ? { gridArea: `span ${rowSpan} / span ${colSpan}` } : undefined}
              className={isNumeric ? 'numeric' : undefined}
            >
              {text}
            </td>
          ))}
        </tr>
      ))}
    </tbody>
  )
})
