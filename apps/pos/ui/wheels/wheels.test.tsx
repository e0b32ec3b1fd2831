// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { backendNow, noteBackendTime } from '@/lib/backendTime';
import { Text } from '../Text';
import { fakeFrames } from '../testing/frames';
import { rendersDuring } from '../testing/renderCounter';
import { renderUi } from '../testing/renderUi';
import { ClockInTimePicker } from './ClockInTimePicker';
import { DatePicker } from './DatePicker';
import { LayoutWheel } from './LayoutWheel';
import { yearsAround } from './pickerDates';

const GUESTS = Array.from({ length: 100 }, (_, index) => String(index + 1));
const wheel = (name: string) => screen.getByRole('slider', { name });
const step = (name: string, key: 'ArrowUp' | 'ArrowDown') => fireEvent.keyDown(wheel(name), { key });
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
/**
 * Only a row exactly on the centre line has opacity 1, so this is undefined while the wheel stands
 * between two rows.
 */
const centreRow = () =>
  screen.getAllByText(/\d/).find((row) => row.parentElement!.style.opacity === '1')?.textContent;

/**
 * The value stays "1" whatever `onChange` reports, so this wheel has to go back after every turn.
 */
function guestWheel(onChange: (value: string) => void, disabled = false) {
  return (
    <LayoutWheel
      label="PAX"
      values={GUESTS}
      value="1"
      onChange={onChange}
      disabled={disabled}
      renderValue={(value) => <Text>{value}</Text>}
    />
  );
}

// Three notches back from index 0 aim at position -3, which wraps to index 97, the value "98".
// That glide takes 200 * √3, about 346 ms, so the first wait ends inside it and the second after
// it. Three rows do not exceed the stride of 3, hence no render on the way.
it('turns past the end without rendering, reports once, and returns when the report is not adopted', async () => {
  const wait = fakeFrames();
  const onChange = vi.fn();
  renderUi(guestWheel(onChange));
  // At rest the reach of 2 draws the centre row and two on each side, here 99, 100, 1, 2 and 3.
  expect(screen.getAllByText(/\d/)).toHaveLength(5);

  for (let notch = 0; notch < 3; notch++) fireEvent.wheel(wheel('PAX'), { deltaY: -100 });
  expect(await rendersDuring(() => wait(250))).toEqual({});
  expect(centreRow()).not.toBe('1');
  await wait(300);
  expect(onChange.mock.calls).toEqual([['98']]);
  expect(centreRow()).toBe('1');
});

// Forty notches back lead to position -40, index 60, the value "61". While turning, the drum draws
// reach 2 + stride 3 + 2 spare rows each way, so 2 * 7 + 1 = 15 at most. Checking every 16 ms
// catches a window that falls behind, as fewer than three rows would then be visible.
it('draws only a window of rows, which keeps up with a long turn', async () => {
  const wait = fakeFrames();
  const onChange = vi.fn();
  renderUi(guestWheel(onChange));
  for (let notch = 0; notch < 40; notch++) fireEvent.wheel(wheel('PAX'), { deltaY: -100 });
  while (onChange.mock.calls.length === 0) {
    const opacities = screen.getAllByText(/\d/).map((row) => Number(row.parentElement!.style.opacity));
    expect(opacities.length).toBeLessThanOrEqual(15);
    expect(opacities.filter((opacity) => opacity > 0).length).toBeGreaterThanOrEqual(3);
    await wait(16);
  }
  expect(onChange.mock.calls).toEqual([['61']]);
});

// The key and the wheel event take separate paths through the drum, each with its own disabled
// check. A glide of one row lasts 200 ms, so 500 would be enough for a report to arrive.
it('neither turns nor adjusts while disabled', async () => {
  const wait = fakeFrames();
  const onChange = vi.fn();
  renderUi(guestWheel(onChange, true));
  step('PAX', 'ArrowUp');
  fireEvent.wheel(wheel('PAX'), { deltaY: 100 });
  await wait(500);
  expect(onChange).not.toHaveBeenCalled();
});

// Months count from 0 here. 31 January 2028 becomes 29 February in a leap year, then the 28th in
// 2027, with 9:15 kept throughout.
it('moves the day to the end of a shorter month', () => {
  const onSelectDate = vi.fn();
  renderUi(
    <DatePicker value={new Date(2028, 0, 31, 9, 15)} onSelectDate={onSelectDate} onCancel={vi.fn()} />,
  );
  step('Month', 'ArrowUp');
  expect(wheel('Day').getAttribute('aria-valuetext')).toBe('Tue 29');
  step('Year', 'ArrowDown');
  press('Select date');
  expect(onSelectDate).toHaveBeenCalledWith(new Date(2027, 1, 28, 9, 15));
});

it('stretches the years to reach a distant date', () => {
  // The usual range around 2026 is 2021 to 2031; only its lower end has to move.
  const years = yearsAround(new Date(2018, 0), new Date(2026, 0));
  expect([years[0], years.at(-1)]).toEqual(['2018', '2031']);
});

it.each([
  ['right', 17],
  ['three hours behind', 14],
])('refuses a time or a date in the future on a tablet whose clock is %s', (_, hour) => {
  fakeFrames();
  vi.setSystemTime(new Date(2026, 2, 6, hour, 30, 20));
  // The backend's time is 17:30:20 in both cases, and only the device's clock differs. The picker
  // must judge "future" by the former.
  noteBackendTime(new Response(null, { headers: { date: new Date(2026, 2, 6, 17, 30, 20).toUTCString() } }));
  const onContinue = vi.fn();
  function ClockIn() {
    const [value, setValue] = useState(new Date(backendNow()));
    return <ClockInTimePicker value={value} onChange={setValue} onContinue={() => onContinue(value)} />;
  }
  renderUi(<ClockIn />);

  press('Clock in');
  step('Hour', 'ArrowUp');
  press('Clock in');
  expect(screen.getByRole('alert').textContent).toBe('Clock in time cannot be in the future.');
  press('Select date, currently Today');
  press('Back');
  step('Day', 'ArrowDown');
  press('Back');
  expect(screen.getByText('5 Mar 2026')).toBeTruthy();
  press('Clock in');
  // The untouched time is accepted with its 20 seconds. 18:30 is refused for 6 March but accepted
  // for the 5th, and has lost its seconds since the hour was turned.
  expect(onContinue.mock.calls).toEqual([[new Date(2026, 2, 6, 17, 30, 20)], [new Date(2026, 2, 5, 18, 30)]]);
});
