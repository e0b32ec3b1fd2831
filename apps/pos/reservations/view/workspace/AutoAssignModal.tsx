/*
 * Proposes tables for bookings that have none, and applies the proposal that staff choose. The
 * bookings, the service's tables, the night at the cursor and the times of table sessions go into
 * `assignmentSolutions`, and each proposal it returns gets a button. The chosen one is listed with
 * its totals, and its assignments go to `autoAssign` once oversized ones are either allowed or
 * left out.
 */
import { useMemo, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { indexById } from '@/lib/collections';
import { useStore } from '@/lib/useStore';
import { Button, Label, Modal } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { useBackgroundRead } from '@/ui/useBackgroundRead';
import { loadSessions } from '../../data/reservationService';
import { autoAssign } from '../../data/workspace/tableAssignment';
import type { Workspace } from '../../data/workspace/workspace';
import { chosenExperience } from '../../data/workspace/workspaceState';
import {
  type AssignmentSolution,
  assignmentSolutions,
  type TableAssignment,
} from '../../model/availability/assignmentSolutions';
import { timesOfSessions } from '../../model/availability/nowSeating';
import { nightOf } from '../../model/availability/serviceHours';
import { restaurantNow } from '../../model/reservationTime';
import { useReservations } from '../useReservations';

interface AutoAssignModalProps {
  workspace: Workspace;
  roomId: string;
  onClose(): void;
}

/** Three proposals for the day's bookings that have no table yet. */
export function AutoAssignModal({ workspace, roomId, onClose }: AutoAssignModalProps) {
  const state = useStore(workspace.store);
  const { service, cursorDate, cursorTime, busy } = state;
  const experience = chosenExperience(state);
  const night = nightOf({ date: cursorDate, time: cursorTime }, experience);
  const { rows } = useReservations(workspace.bookings);
  const [chosen, setChosen] = useState(0);
  // Outlasts a change of proposal: once allowed, oversized parties stay allowed in whichever
  // proposal is chosen next.
  const [allowOversized, setAllowOversized] = useState(false);
  const sessions = useBackgroundRead({
    question: [workspace.restaurantId],
    read: (signal) => loadSessions(workspace.restaurantId, signal),
    // Offline, the bookings are all there is to go by.
    onFailure: () => {},
  });
  // The proposals are first worked out without sessions and again when these arrive, which is why
  // Apply waits for `sessions.loading` to end. The restaurant's clock is read only when one of the
  // inputs changes, so the passing of time alone does not reshuffle the list under the reader.
  const solutions = useMemo(() => {
    const taken = timesOfSessions(sessions.value ?? [], rows, restaurantNow(service.timezone));
    return assignmentSolutions(rows, service.tables, night, experience, roomId, taken);
  }, [sessions.value, rows, service, night, experience, roomId]);
  // The index starts at 0 and is set only from buttons drawn for existing proposals. The cast
  // therefore relies on `assignmentSolutions` returning at least one, and no fewer when the
  // bookings change.
  const { assignments, unassigned, wastedSeats } = solutions[chosen] as AssignmentSolution;
  // The totals and the list still include what is held back here. With 5 assignments of which 2
  // are oversized, the label says 5 but 3 are applied until staff allow the others. If all 5 are
  // oversized, Apply stays disabled until then.
  const toApply = assignments.filter(({ oversized }) => allowOversized || !oversized);

  const bookings = indexById(rows);
  const tables = indexById(service.tables);
  const lineOf = ({ reservationId, tableId, oversized }: TableAssignment) =>
    `${bookings.get(reservationId)?.guest_name} → ${tables.get(tableId)?.name}${oversized ? ' · exceeds table capacity' : ''}`;

  // Closing is ignored while `busy` is set, so the window stays up during the assigning.
  return (
    <Modal title="Auto-assign tables" width={640} onClose={() => busy || onClose()}>
      <View style={[layout.row, styles.solutions]}>
        {solutions.map(({ name }, index) => (
          <Button key={name} label={name} selected={index === chosen} onPress={() => setChosen(index)} />
        ))}
      </View>
      <Label
        muted
      >{`${assignments.length} assignments · ${unassigned.length} unassigned · ${wastedSeats} spare seats`}</Label>
      <ScrollView style={styles.list} contentContainerStyle={styles.lines}>
        {assignments.map((assignment) => (
          <Label key={assignment.reservationId}>{lineOf(assignment)}</Label>
        ))}
      </ScrollView>
      {assignments.some(({ oversized }) => oversized) && (
        <Button
          label={allowOversized ? 'Allow oversized parties ✓' : 'Allow oversized parties'}
          selected={allowOversized}
          onPress={() => setAllowOversized(!allowOversized)}
        />
      )}
      <Button
        primary
        label={busy ? 'Assigning…' : 'Apply assignments'}
        disabled={busy || sessions.loading || toApply.length === 0}
        onPress={() => autoAssign(workspace, toApply)}
      />
    </Modal>
  );
}

const styles = StyleSheet.create({
  solutions: { flexWrap: 'wrap', gap: 8 },
  list: { maxHeight: 360, flexGrow: 0 },
  lines: { gap: 12 },
});
