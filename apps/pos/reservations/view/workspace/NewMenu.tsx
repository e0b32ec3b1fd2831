/*
 * Offers the kinds of booking that staff can start, in a panel that grows with its content.
 * Choosing a reservation keeps the panel open and swaps its rows for the active experiences, and
 * picking one of those hands over to `bookExperience`. A walk-in goes straight to its own dialog
 * through the store.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions } from 'react-native';
import { useStore } from '@/lib/useStore';
import { ActionMenuRows } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { ResizingView } from '@/ui/modals/ResizingView';
import { bookExperience } from '../../data/workspace/newBookings';
import type { Workspace } from '../../data/workspace/workspace';
import { NO_TABLE_CHOICE } from '../../data/workspace/workspaceState';
import { NoExperiences } from '../shared/NoExperiences';

const TWO_ROWS = 128;
const TALLEST = 420;
const MARGINS_AND_BORDERS = 42;

/** Asks for a reservation or a walk-in, and then for the reservation's experience. */
export function NewMenu({ workspace, onClose }: { workspace: Workspace; onClose(): void }) {
  const { height } = useWindowDimensions();
  const experiences = useStore(workspace.store, ({ service }) => service.experiences);
  const [asksExperience, setAsksExperience] = useState(false);

  // The store holds one dialog name, so setting this one also takes the menu away. The floor is
  // brought up behind the walk-in, and a table choice still under way is dropped.
  const startWalkIn = () => workspace.set({ dialog: 'walk-in', view: 'layout', ...NO_TABLE_CHOICE });
  const kinds = [
    { key: 'reservation', label: 'Reservation', onPress: () => setAsksExperience(true) },
    { key: 'walk-in', label: 'Walk-in', onPress: startWalkIn },
  ];
  const offered = experiences
    .filter(({ active }) => active)
    .map((each) => ({ key: each.id, label: each.name, onPress: () => bookExperience(workspace, each) }));
  // The first step has two fixed rows, so an empty list can only mean that no experience is
  // active. `NoExperiences` then takes the place of the rows.
  const options = asksExperience ? offered : kinds;

  // The panel stops at 420 or at the window's height less 42, whichever is smaller: a window 400
  // high allows 358, one 800 high allows 420.
  return (
    <PosModal visible onClose={onClose}>
      <PosModalPanel style={styles.panel}>
        <ResizingView fromHeight={TWO_ROWS} maxHeight={Math.min(TALLEST, height - MARGINS_AND_BORDERS)}>
          <ScrollView>
            <ActionMenuRows options={options} />
            {options.length === 0 && <NoExperiences />}
          </ScrollView>
        </ResizingView>
      </PosModalPanel>
    </PosModal>
  );
}

const styles = StyleSheet.create({ panel: { width: 380, maxWidth: '100%' } });
