// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { createRef } from 'react';
import { makeMutable } from 'react-native-reanimated';
import { expect, it, vi } from 'vitest';
import { TouchGate } from '@/platform/TouchGate';
import { tapGuard } from '@/ui/taps/tapGuard';
import { renderUi } from '@/ui/testing/renderUi';
import { touch } from '@/ui/testing/touch';
import type { Booking } from '../../model/booking';
import { positionAt } from '../../model/reservationCursor';
import { bookingOf, DAY, experienceOf } from '../../testing/bookingFixtures';
import { ReservationList } from './ReservationList';

// Both slots stand open when a fourth booking arrives at 18:00. It lengthens the first slot by a
// row and pushes the 18:30 rows down, so a tap meant for one row could land on another.
it('opens no booking that has just moved, as when another tablet seats a walk-in in an earlier slot', () => {
  const onOpen = vi.fn();
  // The same object serves both renders, so nothing but the rows differs between them.
  const props = {
    selectedDate: DAY,
    selectedTime: '18:00',
    jumpCount: 0,
    timezone: 'Europe/London',
    weatherDays: [],
    advanceEnabled: false,
    scrubForwardRef: createRef<never>(),
    onOpen,
    onNew: vi.fn(),
    onTime: vi.fn(),
    onDate: vi.fn(),
    capacityRows: [],
    capacityTables: [],
    date: DAY,
    experience: experienceOf(),
    scrubTime: makeMutable(positionAt({ date: DAY, time: '18:00' })),
    scrubVisibility: makeMutable(0),
    scrubTickSequence: makeMutable(0),
    onScrubTick: vi.fn(),
    onScrubEnd: vi.fn(),
  };
  const list = (...rows: Booking[]) => (
    <TouchGate judge={tapGuard}>
      <ReservationList {...props} rows={rows} />
    </TouchGate>
  );
  const at = (guest_name: string, time: string) => bookingOf(guest_name, { guest_name, time });
  const expected = [at('Ada', '18:00'), at('Hugo', '18:30'), at('Grace', '18:30')];
  const { rerender } = renderUi(list(...expected));
  // A slot header's label starts with its time and a booking's with the guest's name, so the
  // pattern finds headers only. The first match is taken, as the same time can return on a later
  // day.
  for (const time of ['18:00', '18:30']) {
    fireEvent.click(screen.getAllByRole('button', { name: new RegExp(`^${time}, `) })[0]!);
  }
  // Read before the update, because the same label has to find Hugo's row once it has moved.
  const hugo = screen.getByRole('button', { name: /^Hugo, / }).getAttribute('aria-label')!;
  rerender(list(...expected, at('Walk Walkinson', '18:00')));
  touch(hugo);
  expect(onOpen).not.toHaveBeenCalled();
});
