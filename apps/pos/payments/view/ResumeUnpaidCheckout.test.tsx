// @vitest-environment jsdom
import { act, screen } from '@testing-library/react';
import { beforeEach, expect, it, vi } from 'vitest';
import { deferred } from '@/lib/deferred';
import { showScreen } from '@/session/data/navigation';
import { patchSession } from '@/session/data/sessionStore';
import { type Till, TillContext } from '@/session/view/useTill';
import { renderUi } from '@/ui/testing/renderUi';
import { pendingLinks } from '../data/links/pendingLinks';
import { loadUnpaidCheckout, type UnpaidCheckoutData } from '../data/unpaidCheckout';
import { openUnpaidCheckout } from '../data/unpaidHandOff';
import { ResumeUnpaidCheckout } from './ResumeUnpaidCheckout';

// Every function of the module is mocked and returns undefined until told otherwise. No checkout
// is therefore remembered, and the view has to load one.
vi.mock('../data/unpaidCheckout');
// Reduced to one button, whose presence shows that the checkout has opened.
vi.mock('./charge/ChargeScreen', () => ({
  ChargeScreen: ({ onCompleteCard }: { onCompleteCard(): void }) => (
    <button type="button" onClick={onCompleteCard}>
      Create charge
    </button>
  ),
}));

const till = { restaurant: { id: 'r1' }, register: {}, staff: {} } as Till;
const checkout = { tab: {}, snapshot: {}, collection: {} } as UnpaidCheckoutData;

const isCollecting = () => screen.queryByText('Create charge') !== null;

const unlock = () =>
  renderUi(
    <TillContext value={till}>
      <ResumeUnpaidCheckout />
    </TillContext>,
  );

// The session and the current screen outlive a test, so both are put back. Starting on "kds" makes
// going to "restaurant" a real change of screen.
beforeEach(() => {
  patchSession({ selectedRestaurant: till.restaurant });
  showScreen('kds');
});

it.each(['a lock', 'a new sign-in'])(
  'does not offer an order again after %s, when it may have been paid',
  async (pause) => {
    vi.mocked(loadUnpaidCheckout).mockResolvedValue(checkout);
    const unlocked = unlock();
    await act(async () => openUnpaidCheckout({ orderId: 'o1' }));
    expect(isCollecting()).toBe(true);
    // The location goes before the view does, so clearing the request on unmount has nothing to
    // act on. The clearing on the next mount has to drop it.
    if (pause === 'a new sign-in') patchSession({ selectedRestaurant: null });
    unlocked.unmount();
    patchSession({ selectedRestaurant: till.restaurant });
    await act(async () => unlock());
    expect(isCollecting()).toBe(false);
  },
);

it.each([
  { meanwhile: 'wait', opens: true },
  { meanwhile: 'go to another screen', opens: false },
  { meanwhile: 'open the link of another order', opens: false },
])('a checkout that is slow to come gets in the way of nothing else: staff $meanwhile', async (each) => {
  // Held back until staff have acted, so that the order of events is certain.
  const answer = deferred<UnpaidCheckoutData>();
  vi.mocked(loadUnpaidCheckout).mockReturnValue(answer.promise);
  const links = { ...pendingLinks.get(), tabIds: ['linked'] };
  vi.spyOn(pendingLinks, 'get').mockReturnValue(links);
  unlock();
  act(() => openUnpaidCheckout({ orderId: 'o1' }));
  if (each.meanwhile === 'go to another screen') act(() => showScreen('restaurant'));
  if (each.meanwhile === 'open the link of another order')
    act(() => openUnpaidCheckout({ orderId: 'o2' }, 'linked'));
  // The mock ignores the abort signal, so the answer arrives in all three cases. In the last two
  // it must find no checkout left to fill.
  await act(async () => answer.resolve(checkout));
  expect(isCollecting()).toBe(each.opens);
});
