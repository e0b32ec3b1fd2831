/*
 * Drives the action queue with saves that the test settles by hand, so that it can look at the row
 * shown before, between and after the answers.
 */
import { expect, test, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import type { KitchenOrderRow } from '@/tabs/model/kitchenFeed';
import type { KitchenAction } from '../../model/prepStatus';
import { createKitchenActionQueue } from './actionQueue';

const held = {
  id: 'a',
  status: 'pending',
  kds_revision: 4,
  order_items: [{ id: 'soup', kds_status: 'pending' }],
};

function queueOf(...actions: ('accept' | 'complete' | 'reopen')[]) {
  const answers = actions.map(() => deferred<KitchenOrderRow>());
  const sent: KitchenAction[] = [];
  const changed = vi.fn();
  const failed = vi.fn();
  const queue = createKitchenActionQueue({
    // push returns the new length, so the first save gets the first promise, the second save the
    // second, and so on.
    save: (action) => answers[sent.push(action) - 1]!.promise,
    changed,
    failed,
  });
  // Every action carries revision 0, which the queue must replace with the confirmed one.
  for (const action of actions) queue.enqueue(held, { orderId: 'a', revision: 0, action });
  return { queue, answers, sent, failed, shown: () => changed.mock.lastCall?.[0] };
}

test('each action names the revision that the last produced; a failure undoes it and those behind it', async () => {
  const { queue, answers, sent, failed, shown } = queueOf('accept', 'reopen', 'complete');
  // No save has been answered yet: this is the held row with all three actions applied on top of
  // each other.
  expect(shown()).toMatchObject({
    status: 'accepted',
    kds_pending: true,
    kds_completed_at: expect.any(String),
    order_items: [{ kds_status: 'ready' }],
  });

  const accepted = { ...held, status: 'accepted', kds_revision: 5 };
  answers[0]!.resolve(accepted);
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  answers[1]!.reject(new Error('Refused.'));
  await vi.waitFor(() => expect(failed).toHaveBeenCalledOnce());

  // 'complete' was never sent, since it stood behind the refused 'reopen'.
  expect(sent.map(({ action, revision }) => `${action} ${revision}`)).toEqual(['accept 4', 'reopen 5']);
  // After the failure the queue shows the confirmed row itself, with nothing applied to it, hence
  // the check by identity.
  expect(shown()).toBe(accepted);
  expect(queue.pendingIds().size).toBe(0);
});
