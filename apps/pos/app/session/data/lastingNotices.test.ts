import { expect, it, onTestFinished, vi } from 'vitest';
import { testDevice } from '@/platform/testing/testDevice';
import type { Restaurant } from '../model/account';

it('keeps lasting notices for their location, through restarts and work elsewhere, until they are dismissed', async () => {
  const device = testDevice();
  const start = () =>
    device.start(async () => ({
      ...(await import('./lastingNotices')),
      ...(await import('@/ui/notices/showNotices')),
    }));
  const stored = () => [...device.keyValue.values()].join();
  const unpaid = { kind: 'error', title: 'Card payment not recorded', message: 'Check.' } as const;

  // As stored by an app that knew one list for all locations.
  device.keyValue.set('korvel.lasting-notices.v1', JSON.stringify([{ ...unpaid, title: 'Older' }]));
  const first = await start();
  const shown = (app: Awaited<ReturnType<typeof start>>) => app.noticeStore.get().map(({ title }) => title);
  const leave = first.keepLastingNotices('harbour');
  await vi.waitFor(() => expect(shown(first)).toEqual(['Older']));
  first.showLastingNotice(unpaid);
  const { raisedAt } = first.noticeStore.get().at(-1)!;
  first.showNotices([{ kind: 'info', title: 'Next', size: 'large' }]);
  first.showLastingNotice({ ...unpaid, title: 'Kitchen unavailable', isPassing: true });
  leave();
  expect(shown(first)).toEqual([]);
  const leaveHill = first.keepLastingNotices('hill');
  first.showLastingNotice({ ...unpaid, title: 'Refund', isUnseen: true });
  await vi.waitFor(() => expect(stored()).toContain('Refund'));
  expect(shown(first)).toEqual(['Refund']);
  leaveHill();

  const second = await start();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  vi.spyOn(device.keyValue, 'get').mockImplementationOnce(() => {
    throw new Error('database is locked');
  });
  second.keepLastingNotices('harbour');
  await vi.advanceTimersByTimeAsync(5_000);
  await vi.waitFor(() => expect(shown(second)).toEqual(['Older', unpaid.title]));
  expect(second.noticeStore.get().at(-1)).toMatchObject({ raisedAt });
  for (const notice of second.noticeStore.get()) notice.onDismiss!();
  await vi.waitFor(() => expect(stored()).not.toContain(unpaid.title));
  expect(stored()).toContain('Refund');
  second.keepLastingNotices('hill');
  await vi.waitFor(() => expect(second.noticeStore.get()).toMatchObject([{ title: 'Refund' }]));
  expect(second.noticeStore.get()[0]!.isUnseen).toBeFalsy();
});

it('keeps late news of work at a location that the device has left for its return, in place of the earlier news', async () => {
  const app = await testDevice().start(async () => ({
    ...(await import('./lastingNotices')),
    ...(await import('./sessionStore')),
    ...(await import('@/ui/notices/showNotices')),
  }));
  const workAt = (id: string | null) =>
    app.patchSession({ selectedRestaurant: id ? ({ id } as Restaurant) : null });
  const messages = () => app.noticeStore.get().map(({ message }) => message);
  const refund = { kind: 'error', title: 'Refund not confirmed' } as const;
  onTestFinished(app.followNotices());

  workAt('harbour');
  await vi.waitUntil(app.keptNotices.get);
  app.showLastingNoticeAt('harbour', { ...refund, message: 'Under way.' });
  expect(messages()).toEqual(['Under way.']);
  workAt(null);
  app.showLastingNoticeAt('harbour', { ...refund, message: 'Interrupted.' });
  workAt('hill');
  app.showLastingNoticeAt('harbour', { ...refund, message: 'Refused.' });
  await vi.waitFor(() => expect(app.keptNotices.get()).toMatchObject([{ message: 'Refused.' }]));
  expect(messages()).toEqual([]);
  workAt('harbour');
  await vi.waitFor(() => expect(messages()).toEqual(['Refused.']));
});
