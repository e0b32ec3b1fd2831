import { createListeners } from '@/lib/listeners';
import { createStore } from '@/lib/store';
import type { CustomerDisplayModule } from '@/order/data/customerDisplayFeed';

const errors = createListeners<[event: { message: string }]>();

export const isScreenFaulty = createStore(false);

/** The second screen's driver. What is drawn on the screen is the app's second root, which the panel shows. */
export const simulatedCustomerDisplay: CustomerDisplayModule = {
  async setLogo() {
    if (isScreenFaulty.get()) throw new Error('The secondary display did not respond.');
  },
  addListener: (_event, listener) => ({ remove: errors.add(listener) }),
};

export const customerDisplay = {
  setFaulty(faulty: boolean) {
    isScreenFaulty.set(faulty);
    if (faulty) errors.emit({ message: 'The customer screen was disconnected.' });
  },
};
