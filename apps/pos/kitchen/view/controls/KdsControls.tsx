import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { DragScrollView } from '@/platform/scrolling';
import { selectView, ticketsUnder } from '../../model/ticketSelection';
import { AllDayList, ControlsHeading } from './AllDayList';
import type { ControlsProps } from './controlsProps';
import { FilterRows } from './FilterRows';
import { ViewTabs } from './ViewTabs';

export const SIDE_COLUMN_WIDTH = 280;

/** A column beside the tickets or, on a narrow screen, two rows above them. */
export const KdsControls = memo(function KdsControls({ wide, ...props }: ControlsProps & { wide: boolean }) {
  const { tickets, selection, onSelect } = props;
  const tabs = (
    <ViewTabs
      openCount={ticketsUnder(tickets, false, 'all').length}
      completed={selection.drafts ? null : selection.completed}
      onSelect={(completed) => onSelect(selectView(selection, completed))}
    />
  );

  if (!wide) {
    return (
      <View style={styles.rows}>
        {tabs}
        <DragScrollView horizontal showsHorizontalScrollIndicator={false}>
          <FilterRows {...props} />
        </DragScrollView>
      </View>
    );
  }
  return (
    <View style={styles.column}>
      {tabs}
      <ControlsHeading title="Order type" />
      <FilterRows {...props} />
      <AllDayList {...props} />
    </View>
  );
});

const styles = StyleSheet.create({
  column: { width: SIDE_COLUMN_WIDTH, paddingTop: 16, paddingLeft: 16, paddingBottom: 12 },
  rows: { gap: 12, paddingTop: 16 },
});
