import { PaneCapsulePanelGrip } from '#renderer/ui/pane-capsule-grip'
import { RecordingCaptionsPanel } from '../captions/captions-panel'
import type { LocalRecordingHandle } from '../engine/custody/handle'
import { RecordingMarkersPanel } from '../markers/markers-panel'
import type { RecordingNotice } from '../notices/notice-catalogue'
import { describeRecordingNotice } from '../notices/notice-copy'
import { NOTICE_GLYPHS, SEVERITY_COLORS } from '../notices/notice-sheet'
import { RecordingNoticeSheetBody } from '../notices/notice-sheet-body'
import { ToolbarButton } from './panel-frame'
import type { RecordingPanels } from './use-recording-panels'

interface RecordingPanelSwitcherProps {
  recording: LocalRecordingHandle
  panels: RecordingPanels
  aboveNotice: RecordingNotice | null
}

export function RecordingPanelSwitcher({ recording, panels, aboveNotice }: RecordingPanelSwitcherProps) {
  if (panels.panel === 'notice') {
    const drawer = { recording, surface: 'drawer', onCollapse: panels.collapseNotice } as const
    return aboveNotice && <RecordingNoticeSheetBody notice={aboveNotice} {...drawer} />
  }
  const noticeButton = aboveNotice && !panels.sheetOpen && (
    <ToolbarNoticeButton notice={aboveNotice} onOpen={panels.openNotice} />
  )
  return (
    <>
      {panels.panel === 'markers' ? (
        <RecordingMarkersPanel recording={recording} noticeButton={noticeButton} />
      ) : (
        <RecordingCaptionsPanel
          recording={recording}
          noticeButton={noticeButton}
          fullscreen={panels.fullscreen}
          onToggleFullscreen={panels.toggleFullscreen}
          onMarkMoment={panels.markMoment}
        />
      )}
      {!panels.fullscreen && (
        <PaneCapsulePanelGrip
          height={panels.panelHeight}
          onResize={panels.setPanelHeight}
          bodySelector=".rec-panel-body"
          extraChromeSelector=".rec-panel-tools"
          surfaceSelector='[data-slot="note-page"]'
          topInset={0}
        />
      )}
    </>
  )
}

function ToolbarNoticeButton({ notice, onOpen }: { notice: RecordingNotice; onOpen(): void }) {
  const Glyph = NOTICE_GLYPHS[notice.glyph]
  return (
    <ToolbarButton
      label={describeRecordingNotice(notice).title}
      data-slot="toolbar-notice-icon-btn"
      data-notice-id={notice.id}
      data-severity={notice.severity}
      className={`relative me-1 ${SEVERITY_COLORS[notice.severity]}`}
      onClick={onOpen}
    >
      <Glyph />
      <i className="absolute top-0 right-0 size-1.5 rounded-full bg-warning-mark ring-2 ring-popover" />
    </ToolbarButton>
  )
}
