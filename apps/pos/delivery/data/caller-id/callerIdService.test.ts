import { expect, it, onTestFinished, vi } from 'vitest';
import { createListeners } from '@/lib/listeners';
import { testDevice } from '@/platform/testing/testDevice';
import type { StaffMember } from '@/session/model/register';

async function withBox() {
  const events = { onCall: createListeners<[object]>(), onStatus: createListeners<[object]>() };
  const driven: string[] = [];
  const box = {
    start: vi.fn(async () => void driven.push('start')),
    stop: async () => void driven.push('stop'),
    addListener: (name: keyof typeof events, listener: () => void) => ({
      remove: events[name].add(listener),
    }),
  };
  const device = testDevice();
  device.nativeModules.KorvelCallerId = box;
  const app = await device.start(async () => ({
    ...(await import('./callerIdService')),
    ...(await import('./callerSimulation')),
    ...(await import('@/ui/notices/showNotices')),
  }));
  const told: unknown[] = [];
  app.noticeStore.subscribe(() => told.push(app.noticeStore.get()[0]?.message));
  return { ...app, device, box, events, driven, told };
}

it('takes calls only in front and for its own location, and stops before it starts again', async () => {
  const { startCallerId, simulateCallerId, device, events, driven } = await withBox();
  const onCall = vi.fn();
  const stop = startCallerId('soho', onCall);
  await expect.poll(() => driven).toEqual(['start']);
  events.onCall.emit({ caller: ' 020 7946 ' });
  expect([simulateCallerId('leeds', '1'), simulateCallerId('soho', ' ')]).toEqual([false, true]);
  device.setAppState('background');
  events.onCall.emit({ caller: '2' });
  expect(simulateCallerId('soho', '3')).toBe(false);
  expect(onCall.mock.calls.flat()).toEqual([
    { phone: '020 7946' },
    { phone: '', simulation: { customer: null } },
  ]);

  device.setAppState('active');
  stop();
  startCallerId('leeds', onCall);
  await expect.poll(() => driven).toEqual(['start', 'stop', 'stop', 'stop', 'start']);
});

it('tells each problem once, and a lost connection again once it had been back', async () => {
  const { startCallerId, device, box, events, told } = await withBox();
  box.start.mockRejectedValue(new Error('No USB host'));
  startCallerId('soho', () => {});
  await expect.poll(() => told).toHaveLength(1);
  device.setAppState('background');
  events.onStatus.emit({ deviceId: 'a', state: 'disconnected' });
  device.setAppState('active');
  for (const state of [
    'disconnected',
    'disconnected',
    'invalidPacket',
    'asleep',
    'connected',
    'invalidPacket',
    'disconnected',
  ]) {
    events.onStatus.emit({ deviceId: 'a', state, diagnostic: '0xFF' });
  }
  await expect.poll(() => box.start).toHaveBeenCalledTimes(3);
  const expected = ['Cannot start', 'was disconnected', 'decoded (0xFF). Send', 'was disconnected'];
  expect(told).toEqual(expected.map((words) => expect.stringContaining(words)));
});

it('a card that staff have left on the screen gives way to the next call after five minutes, and a chosen one never', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const app = await testDevice().start(async () => ({
    ...(await import('./callerQueue')),
    ...(await import('./callerSimulation')),
    ...(await import('@/session/data/sessionStore')),
  }));
  app.patchSession({ activeStaff: { id: 'maya' } as StaffMember });
  onTestFinished(app.watchCallers('soho'));
  const ring = (phone: string, minutesLater: number) => {
    vi.setSystemTime(Date.now() + minutesLater * 60_000);
    app.simulateCallerId('soho', phone);
    return app.callerQueue.get().map((call) => call.phone);
  };
  expect([ring('1', 0), ring('2', 1), ring('3', 4)]).toEqual([['1'], ['1', '2'], ['2', '3']]);
  const [first] = app.callerQueue.get();
  app.chooseForCaller(first!.id, { action: 'pickup', customer: null, phone: '' });
  expect(ring('4', 9)).toEqual(['2', '4']);
});
