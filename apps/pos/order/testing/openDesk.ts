import { setTimeout as pause } from 'node:timers/promises';
import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { onTestFinished, vi } from 'vitest';
import type { signedInDevice } from '@/session/testing/signedInDevice';
import type { Tab } from '@/tabs/model/tab';
import type { OrderCarouselPage } from '../model/carouselOrder';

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
    ...(await import('@/backend/posConnection')),
    ...(await import('@/kitchen/data/draftList')),
    ...(await import('@/tabs/data/handOffs')),
    ...(await import('@/session/data/sessionStore')),
    ...(await import('@/ui/notices/showNotices')),
    ...(await import('../data/desk/keptOrders')),
    ...(await import('../data/desk/orderDesks')),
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
    ...(await import('@/tabs/data/unsavedDraft')),
    ...(await import('@/tabs/model/orderLines')),
    ...(await loadMore()),
  }));
  const { selectedRestaurant, activeRegister, activeStaff } = app.session.get();

  const till = { restaurant: selectedRestaurant!, register: activeRegister!, staff: activeStaff! };
  const kept = await app.readKeptOrders(restaurantId);
  const desks = app.createOrderDesks(till, kept);
  onTestFinished(async () => {
    desks.end();
    // The lease is given back, unless the device has been killed.
    await Promise.race([app.queueTabEditRequest(async () => undefined), pause(500)]);
  });

  await desks.menu.refresh();
  const { items } = desks.menu.state.get().snapshot!;

  async function unlock(staff = activeStaff!) {
    desks.sitDown({ ...till, staff });
    /** The desk that is on the screen. */
    const desk = () => desks.current.get();
    const state = () => desk().state.get();
    const until = (test: () => boolean) => vi.waitUntil(test, { timeout: 15_000, interval: 10 });
    /** Without a connection the order stays unread. */
    const whenRead = () => until(() => !state().loading).catch(() => undefined);
    desks.surround({ isActive: true, campaignsReady: true });
    await app.checkOwnOrder(desks);
    await whenRead();
    return {
      desks,
      desk,
      state,
      lock: desks.leave,
      whenEditable: () =>
        until(() => {
          const { lease, loading, order } = state();
          return lease.editable && !loading && (order.tab !== null || order.lines.length === 0);
        }),
      /** Taps the card of an item that needs no configuration. */
      async tap(title: string) {
        const item = items.find((each) => each.title === title)!;
        app.addItemToTab(desk(), app.plainLine({ ...item, priceMinor: item.price_cents }), {
          mergeable: true,
        });
      },
      /** Presses "Edit ticket" on another screen, and waits until its dishes are there. */
      async openTicket(tab: Tab) {
        app.openHandedDraft(desks, tab);
        await whenRead();
      },
      async swipeTo(page: OrderCarouselPage) {
        app.navigateOrder(desk(), page);
        await whenRead();
      },
    };
  }

  return { ...app, ...(await unlock()), unlock };
}
