import { persist } from '../clock';
import type { App } from '../till';
import { orderIdOf, type Visit } from './visit';

const REFUND_MINOR = 100;

/** Closes the register and opens a new day, while the others serve on. What fails is taken up where it stands. */
export function dayChange({ handheld }: Visit) {
  const { pin } = handheld.till.device.register.staff;
  let hasClosed = false;
  return async (app: App) => {
    for (;;) {
      const state = await app.readRegisterState(handheld.till.restaurant.restaurantId);
      app.patchSession(state);
      const isClosed = state.registerStatus === 'closed';
      if (state.heldStage?.stage === 'closeout_summary') await app.completeCloseoutReport();
      else if (state.heldStage) await app.recordControlSum(0);
      else if (isClosed) await app.authenticateStaff(pin);
      else if (hasClosed) return;
      else await app.authenticateStaff(pin, 'close_register');
      hasClosed ||= isClosed;
    }
  };
}

/** From the payment's details in Transactions. */
async function refundOnce(app: App, visit: Visit) {
  const orderId = await orderIdOf(visit);
  const [payment] = (await app.requestAdjustments(orderId)).payments;
  if (!payment) throw new Error('The payment is missing.');
  const form = app.createRefundForm(orderId, payment.id, payment.currency);
  await form.restore();
  if (!form.store.get().pending) {
    if (payment.refunds.length > 0) return;
    form.pressKey(String(REFUND_MINOR / 100));
    form.askToConfirm(payment);
    visit.saboteur.strikeNext({ at: '/api/payments/adjustments', mishap: 'lost answer' });
  }
  await form.submit(async () => undefined);
  if (form.store.get().pending) throw new Error(form.store.get().message);
}

export async function refund(visit: Visit): Promise<void> {
  await persist(`refund ${visit.guest.name}`, () => visit.till.use((app) => refundOnce(app, visit)));
  visit.refundedMinor = REFUND_MINOR;
}
