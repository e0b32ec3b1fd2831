import { setImmediate } from 'node:timers/promises';
import { expect, it, onTestFinished, vi } from 'vitest';
import { NOW, withSavedOrder } from '../../testing/atTheCounter';

/** Answers the seconds at which the lease was asked for while that many went by. */
async function claimsWithin(seconds: number, { failing = false }) {
  const { desks, state, device, queueTabEditRequest } = await withSavedOrder();
  async function whenAnswered() {
    do await setImmediate().then(() => queueTabEditRequest(() => setImmediate()));
    while (state().lease.state === 'checking');
  }
  desks.surround({ isActive: false });
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: Date.now() });
  onTestFinished(() => void vi.useRealTimers());
  desks.surround({ isActive: true });
  await whenAnswered();

  let passed = 0;
  const claims: number[] = [];
  device.onRequests('claim_pos_tab_edit', () => claims.push(passed));
  if (failing) device.failRequests('claim_pos_tab_edit');
  for (; passed < seconds; passed += 2) {
    vi.advanceTimersByTime(2000);
    await whenAnswered();
  }
  return claims;
}

const gapsOf = (times: number[]) => times.slice(1).map((time, index) => time - times[index]!);

it('renews a lease every twenty seconds, well within its minute', async () => {
  expect(gapsOf(await claimsWithin(70, {}))).toEqual([20, 20]);
});

it('waits twice as long after each failure, up to half a minute', async () => {
  expect(gapsOf(await claimsWithin(120, { failing: true }))).toEqual([2, 4, 8, 16, 30, 30]);
});

it('asks again at the next tick once the backend is back, however long that took', async () => {
  const { desks, state, device, whenEditable } = await withSavedOrder();
  desks.surround({ isActive: false });
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: Date.now() });
  onTestFinished(() => void vi.useRealTimers());
  device.online.set(false);
  desks.surround({ isActive: true });
  for (let passed = 0; passed < 62; passed += 2) {
    vi.advanceTimersByTime(2000);
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  expect(state().lease.state).toBe('error');
  device.online.set(true);
  await whenEditable();
});

it('fires no order that another till has changed in a pause of the lease, until it is on the screen as it is', async () => {
  const { desks, desk, device, addAtTheBar, fireTicket, whenEditable, orders } = await withSavedOrder();
  desks.surround({ isActive: false });
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: Date.now() });
  onTestFinished(() => void vi.useRealTimers());
  desks.surround({ isActive: true });
  await whenEditable();
  // An autosave that is still due could come after what the bar saves.
  await desk().flushTabDraft();
  await addAtTheBar({ andLeave: true });

  const claim = device.holdNextRequest('claim_pos');
  vi.advanceTimersByTime(22_000);
  await claim.held;
  const fired = fireTicket(desk(), NOW);
  claim.release();
  await fired;
  expect(await orders()).toEqual([]);
  await whenEditable();
  await fireTicket(desk(), NOW);
  expect(await orders()).toMatchObject([{ dishes: ['Calamari', 'Burrata'] }]);
});
