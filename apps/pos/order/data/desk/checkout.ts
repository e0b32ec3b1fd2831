import { errorMessage } from '@/lib/errors';
import { isDeskIdle } from './deskState';
import type { OrderDesk } from './orderDesk';

/** The backend charges the saved draft, so the checkout opens only once that is current. */
export async function openCheckout(desk: OrderDesk): Promise<void> {
  if (!isDeskIdle(desk.state.get())) return;
  await desk.whileBusy(async () => {
    desk.update({ error: '' });
    try {
      await desk.flushTabDraft();
      desk.update({ checkoutQuote: desk.state.get().priced.quote });
    } catch (error) {
      desk.update({ error: errorMessage(error, 'The tab could not be saved before checkout.') });
    }
  });
}
