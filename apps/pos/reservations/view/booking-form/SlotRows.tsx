/*
 * Draws the rows of the time list: one for a clock time and one for seating a party right now.
 * Both end in the same row, whose state sets only its look: free is filled, taken is grey and
 * struck through, unknown is just grey. Whether it can be pressed is passed separately, which is
 * how a taken time can still lead to the waitlist.
 */
import { memo, type ReactNode } from 'react';
import { Touchable } from '@/ui/buttons/Touchable';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { shortSeatingLabel } from '../../model/availability/nowSeating';
import type { SlotChecks } from './useSlotChecks';

/**
 * The time list works out its scroll offsets from this. Rows use it as a minimum height, so the
 * offsets hold only while a row's content fits into it.
 */
export const SLOT_HEIGHT = 50;

interface SlotRowProps {
  title: string;
  label: string;
  state: 'free' | 'taken' | 'unknown';
  note?: string | null;
  disabled: boolean;
  onPress(): void;
  children?: ReactNode;
}

function SlotRow({ title, label, state, note, disabled, onPress, children }: SlotRowProps) {
  const styles = useStyles();
  return (
    <Touchable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={[layout.row, styles.slot, state === 'free' && styles.free]}
    >
      <Text
        size={18}
        weight="medium"
        color={state === 'free' ? 'primaryText' : 'secondaryText'}
        style={state === 'taken' && styles.struck}
      >
        {title}
      </Text>
      {children}
      {note ? <SmallText>{note}</SmallText> : null}
    </Touchable>
  );
}

interface TimeRowProps {
  time: string;
  isFree: boolean;
  /** A new booking can wait for a time that is taken; an existing one cannot move there. */
  hasWaitlist: boolean;
  /** Keep it stable, or a tap on one time draws the whole day's again. */
  onChoose(time: string, isFree: boolean): void;
}

/**
 * The other props are strings and booleans, which memo compares by value, so onChoose alone
 * decides whether the comparison can succeed.
 */
export const TimeRow = memo(function TimeRow({ time, isFree, hasWaitlist, onChoose }: TimeRowProps) {
  const onPress = () => onChoose(time, isFree);
  if (isFree) return <SlotRow title={time} label={time} state="free" disabled={false} onPress={onPress} />;
  return (
    <SlotRow
      title={time}
      label={`${time}, ${hasWaitlist ? 'join waitlist' : 'unavailable'}`}
      state="taken"
      note={hasWaitlist ? 'Waitlist' : 'Unavailable'}
      disabled={!hasWaitlist}
      onPress={onPress}
    />
  );
});

export function NowRow({ checks, stay, onPress }: { checks: SlotChecks; stay: number; onPress(): void }) {
  const { value: table, loading, failed } = checks.nowTable;
  const row = { title: 'Now', label: 'Now, unavailable', onPress };
  if (loading) {
    return (
      <SlotRow {...row} state="unknown" disabled>
        <LoadingIndicator />
      </SlotRow>
    );
  }
  // The row stays enabled after a failure because its press ends in chooseNow, which starts the
  // checks again when there is no table.
  if (failed) return <SlotRow {...row} state="unknown" note="Retry availability" disabled={false} />;
  if (!table) return <SlotRow {...row} state="taken" note="Unavailable" disabled />;
  // With a usual stay of 90 minutes, a table free for 60 gets a note about the shorter seating.
  // One free for 90 or more gets none.
  const stayNote = table.duration < stay ? shortSeatingLabel(checks.now.time, table.duration) : null;
  // The table that staff had in mind may be booked too soon, or too small.
  const place = checks.isNowElsewhere ? `At ${table.name}` : null;
  // For a full stay of 90 at another table named T4, the label is "Now, 90 mins, At T4" and the
  // note "At T4". With neither part the note is an empty string, which SlotRow leaves out.
  const label = ['Now', stayNote ?? `${stay} mins`, place].filter(Boolean).join(', ');
  const note = [place, stayNote].filter(Boolean).join(' · ');
  return <SlotRow {...row} label={label} state="free" note={note} disabled={false} />;
}

const useStyles = themedStyles(({ colors }) => ({
  slot: { minHeight: SLOT_HEIGHT, paddingHorizontal: 16, borderRadius: 12, justifyContent: 'space-between' },
  free: { backgroundColor: colors.subtleSurface },
  struck: { textDecorationLine: 'line-through' },
}));
