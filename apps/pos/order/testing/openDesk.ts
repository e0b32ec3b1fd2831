import { setTimeout as pause } from 'node:timers/promises';
import type { TestRestaurant } from '@backend/testing/createRestaurant';
import { onTestFinished, vi } from 'vitest';
import type { signedInDevice } from '@/app/session/testing/signedInDevice';
import { joined } from '@/lib/listeners';

/**
 * Starts the app on a device and sets up its order desk as the order screen would, with the day's current order.
 * `loadMore` brings other modules of the same run.
 */
export async function openDesk<More extends object>(
  device: Awaited<ReturnType<typeof signedInDevice>>,
  { restaurantId }: TestRestaurant,
  loadMore = async () => ({}) as More,
) {
  const app = await device.startUnlocked(async () => ({
    ...(await import('@/app/backend/posConnection')),
    ...(await import('@/tabs/data/handOffs')),
    ...(await import('@/app/session/data/sessionStore')),
    ...(await import('@/menu/data/menuSnapshotFetch')),
    ...(await import('@/ui/notices/showNotices')),
    ...(await import('../data/desk/orderDesk')),
    ...(await import('../data/desk/orderEdits')),
    ...(await import('../data/desk/newOrders')),
    ...(await import('../data/desk/printSnapshot')),
    ...(await import('../data/desk/switchingOrders')),
    ...(await import('../data/desk/tabDetails')),
    ...(await import('../data/desk/fireAndVoid')),
    ...(await import('../data/desk/checkout')),
    ...(await import('@/payments/data/links/pendingLinks')),
    ...(await import('@/payments/data/posPayments')),
    ...(await import('@/tabs/data/posTabDrafts')),
    ...(await import('@/tabs/data/tabDraftWrites')),
    ...(await import('@/tabs/model/orderLines')),
    ...(await loadMore()),
  }));
  const { selectedRestaurant, activeRegister, activeStaff } = app.session.get();
  const menu = await app.fetchMenuSnapshot(restaurantId);

  async function setUpDesk(staff = activeStaff!) {
    const desk = app.createOrderDesk({ restaurant: selectedRestaurant!, register: activeRegister!, staff });
    const stop = joined([desk.start(), app.serveWaitingLines(desk)]);
    onTestFinished(async () => {
      stop();
      // The lease is given back, unless the device has been killed.
      await Promise.race([app.queueTabEditRequest(async () => undefined), pause(500)]);
    });
    desk.update({ isActive: true, menu, campaignsReady: true });
    await app.loadCurrentTab(desk);
    return {
      desk,
      stop,
      whenEditable: () =>
        vi.waitUntil(() => desk.state.get().lease.editable, { timeout: 15_000, interval: 10 }),
      /** Taps the card of an item that needs no configuration. */
      async tap(title: string) {
        const item = menu.items.find((each) => each.title === title)!;
        await app.addItemToTab(desk, app.plainLine({ ...item, priceMinor: item.price_cents }), {
          mergeable: true,
        });
      },
    };
  }

  /** `unlockAgain` sets up the desk that the same run of the app has after `stop`. */
  return { ...app, ...(await setUpDesk()), unlockAgain: setUpDesk };
}
