import { StyleSheet, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { TableSelectionOverlay } from '@/floor/view/overlay/TableSelectionOverlay';
import { useStore } from '@/lib/useStore';
import { layout } from '@/ui/layout';
import { useBackPress } from '@/ui/screens/useBackPress';
import type { TableService } from '../../data/service/tableService';
import { StaffCallBanners } from '../overlays/StaffCallBanners';
import { type ServiceProps, useDrawerClearance } from './serviceProps';

const JOIN_COLOR = '#9746FF';

function SelectionFrame({ service }: { service: TableService }) {
  const { selection, busy, drawerPhase } = useStore(service.store);
  // The drawer takes the press while it is open, and ends a join or a move with it.
  useBackPress(service.endSelection, !!selection && drawerPhase === 'away');
  if (!selection) return null;
  return (
    <TableSelectionOverlay
      busy={busy}
      onCancel={service.endSelection}
      {...(selection.kind === 'seat' && {
        guests: selection.guests,
        onGuestsChange: service.setGuests,
      })}
      {...(selection.kind === 'join' && {
        title: 'Select tables to join',
        color: JOIN_COLOR,
        onConfirm: service.confirmJoin,
        confirmLabel: `Join (${selection.tableIds.length})`,
        confirmDisabled: selection.tableIds.length < 2,
      })}
    />
  );
}

/** What lies over the part of the floor that the drawer leaves free. */
export function ServiceOverlays({ service, sessions, drawerProgress }: ServiceProps) {
  const clearance = useDrawerClearance(drawerProgress);
  // The clearance is a spacer of its own: in the browser an animated view cannot let touches through.
  return (
    <View style={[StyleSheet.absoluteFill, styles.passing, styles.row]}>
      <View style={[layout.fill, styles.passing]}>
        <StaffCallBanners service={service} sessions={sessions} />
        <SelectionFrame service={service} />
      </View>
      <Animated.View style={clearance} />
    </View>
  );
}

const styles = StyleSheet.create({ passing: { pointerEvents: 'box-none' }, row: { flexDirection: 'row' } });
