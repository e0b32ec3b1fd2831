import { Picture, type SkCanvas, type SkFont } from '@shopify/react-native-skia';
import { memo, useCallback, useMemo } from 'react';
import type { FloorTable } from '@/floor/model/floorRecords';
import { drawTablePax } from '@/floor/view/drawing/drawTablePax';
import { useCanvasFont, useTableLabelFont } from '@/floor/view/drawing/useCanvasFont';
import { usePicture } from '@/floor/view/drawing/usePictures';
import { drawTableStatus } from '@/floor/view/overlay/drawTableStatus';
import { indexById } from '@/lib/collections';
import { colors, type ThemeMode } from '@/ui/theme/colors';
import { groupLabel, qrGuestInitials, sessionFrame } from '../../model/sessionBadge';
import { partySize, qrGuestNames, type TableSession, tablesOfSession } from '../../model/tableSession';

const OVERLAY_COLORS = {
  light: { firedBackgroundColor: 'rgba(0,0,0,0.1)', initialsBackgroundColor: '#65A2EB' },
  dark: { firedBackgroundColor: '#454B59', initialsBackgroundColor: '#4096FF' },
};

interface SeatedPartyProps {
  session: TableSession;
  tablesById: Map<string, FloorTable>;
  selected: boolean;
  mode: ThemeMode;
  font: SkFont;
  initialsFont: SkFont | null;
}

function drawParty(
  canvas: SkCanvas,
  { session, tablesById, selected, mode, font, initialsFont }: SeatedPartyProps,
) {
  const { positiveColor: occupiedColor, primaryText: firedTextColor } = colors[mode];
  const frame = sessionFrame(session, { ...OVERLAY_COLORS[mode], occupiedColor, firedTextColor });
  const names = qrGuestNames(session);
  const guests = { count: partySize(session), mode, selected, names, labels: names.map(qrGuestInitials) };
  const look = {
    positiveColor: occupiedColor,
    negativeColor: occupiedColor,
    expectedColor: occupiedColor,
    initialsBackgroundColor: OVERLAY_COLORS[mode].initialsBackgroundColor,
    font,
    initialsFont,
    badgeSize: 16,
    qrBadge: names.length > 0,
    tableLabel: groupLabel(session),
  };

  // The numbering runs on from one joined table to the next.
  let firstNumber = 1;
  for (const table of tablesOfSession(session).flatMap((id) => tablesById.get(id) ?? [])) {
    drawTableStatus(canvas, frame, { ...look, table });
    firstNumber = drawTablePax(canvas, table, font, { ...guests, firstNumber });
  }
}

/** A picture for each party, so that a tap or a change at one table records no other again. */
const SeatedParty = memo(function SeatedParty(props: SeatedPartyProps) {
  return <Picture picture={usePicture(useCallback((canvas) => drawParty(canvas, props), [props]))} />;
});

interface SessionFloorOverlayProps {
  tables: readonly FloorTable[];
  sessions: readonly TableSession[];
  selectedTableIds: readonly string[];
  /** Passed in, since the theme does not reach inside the canvas. */
  mode: ThemeMode;
}

/** The canvas's service overlay during service: each party's status on its tables, and its guests on their chairs. */
export function SessionFloorOverlay({ tables, sessions, selectedTableIds, mode }: SessionFloorOverlayProps) {
  const font = useTableLabelFont();
  const initialsFont = useCanvasFont('medium', 6.25);
  const tablesById = useMemo(() => indexById(tables), [tables]);
  if (!font) return null;
  return sessions
    .filter((session) => tablesOfSession(session).some((id) => tablesById.has(id)))
    .map((session) => (
      <SeatedParty
        key={session.id}
        session={session}
        tablesById={tablesById}
        selected={selectedTableIds.includes(session.table_id)}
        mode={mode}
        font={font}
        initialsFont={initialsFont}
      />
    ));
}
