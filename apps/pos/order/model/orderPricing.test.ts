import { describe, expect, it } from 'vitest';
import type { MenuRestaurant } from '@/menu/model/menuSnapshot';
import { plainLine, snapshotOf } from '@/menu/testing/menuFixtures';
import { discountAmountMinor, type ItemDiscount } from '@/tabs/model/itemDiscount';
import { mergeLine, tabDiscountTotals, withLineDiscount, withLineQuantity } from '@/tabs/model/orderLines';
import type { Tab } from '@/tabs/model/tab';
import type { TabDraftItem, TabDraftItemModifier } from '@/tabs/model/tabDraftItem';
import { campaignOf } from '../testing/campaignOf';
import { EMPTY_ORDER, type HeldOrder, heldOrderOf } from './heldOrder';
import { priceOrder, quoteOfSavedDraft, quoteOrder, tabDiscountBasis } from './orderPricing';
import { shownOrderOf } from './shownOrder';

const demo = snapshotOf();
const discountOf = (
  mode: ItemDiscount['mode'],
  value: number,
  amountMinor = 0,
  excludeModifiers = false,
) => ({
  mode,
  value,
  amountMinor,
  excludeModifiers,
});

function priced(
  order: Partial<HeldOrder>,
  settings: Partial<MenuRestaurant> = {},
  campaigns = [] as ReturnType<typeof campaignOf>[],
) {
  const menu = {
    ...demo,
    restaurant: {
      ...demo.restaurant,
      standard_tax_rate: 20,
      reduced_tax_rate: 5,
      service_charge_pos: null,
      ...settings,
    },
    items: [
      { ...demo.items[0]!, id: 'wine', tax_category: 'standard' as const },
      { ...demo.items[0]!, id: 'bread', tax_category: 'reduced' as const },
    ],
  };
  const held = {
    ...EMPTY_ORDER,
    lines: [plainLine('a', 'wine', 1000), plainLine('b', 'bread', 500)],
    ...order,
  };
  return priceOrder(held, quoteOrder(held, { menu, campaigns, now: new Date('2026-06-12T12:00Z') }), menu);
}

describe('an order of £10.00 at 20% tax and £5.00 at 5%', () => {
  const percentage = { service_charge_pos: { type: 'percentage', rate: 12.5, amount: 0 } } as const;
  const flat = { service_charge_type: 'amount', service_charge_amount: 250 } as const;
  const off = (amountMinor: number) => ({ discount: discountOf('amount', amountMinor, amountMinor) });

  it.each<
    [string, Partial<HeldOrder>, Partial<MenuRestaurant>, [service: number, tax: number, total: number]]
  >([
    ['with tax included', off(150), percentage, [169, 171, 1519]],
    ['with tax added', off(150), { ...percentage, tax_inclusive_pricing: false }, [169, 203, 1722]],
    ['with a flat service charge', {}, flat, [250, 191, 1750]],
    ['with the charge waived', { serviceChargeRemoved: true }, flat, [0, 191, 1500]],
    ['discounted by more than it costs', off(9000), flat, [0, 0, 0]],
    ['once its items have left the menu', { lines: [plainLine('a', 'gone', 1500)] }, {}, [0, 0, 1500]],
  ])('is priced %s', (_, order, settings, amounts) => {
    const { serviceChargeAmountMinor, taxAmountMinor, totalAmountMinor } = priced(order, settings);
    expect([serviceChargeAmountMinor, taxAmountMinor, totalAmountMinor]).toEqual(amounts);
  });

  it("does not take a campaign's free delivery for staff's waiver when it is reopened", () => {
    const deliveryDetails = {
      name: 'Ada',
      phone: '+447700900123',
      address: '1 Mill Lane',
      instructions: '',
      deliveryFeeMinor: 300,
    };
    const tab = { status: 'open', fulfillmentType: 'delivery', deliveryDetails } as Tab;
    const free = priced({ tab }, {}, [campaignOf('free', { rewardType: 'free-delivery' })]);
    expect(free.totalAmountMinor).toBe(1500);
    expect(shownOrderOf(tab, free).deliveryFeeMinor).toBe(0);
    expect(shownOrderOf(tab, priced({ tab, deliveryFeeRemoved: true })).deliveryFeeMinor).toBeNull();

    const saved = { ...free.draft, fulfillmentType: tab.fulfillmentType, deliveryDetails };
    expect(priced(heldOrderOf(tab, saved)).totalAmountMinor).toBe(1800);
    expect(quoteOfSavedDraft(saved).deliveryDiscount).toBe(300);
  });
});

it.each([
  { combinable: false, discount: discountOf('foc', 0), total: 0 },
  { combinable: false, discount: discountOf('fixed_price', 700), total: 700 },
  { combinable: true, discount: discountOf('fixed_price', 700), total: 700 },
])('a tab discount on top of a campaign comes to what staff chose: %o', ({ combinable, discount, total }) => {
  const campaigns = [campaignOf('five', { rewardType: 'fixed', rewardValue: 5, combinable })];
  const order = { ...EMPTY_ORDER, lines: [plainLine('a', demo.items[0]!.id, 2100)] };
  const priceList = { menu: demo, campaigns, now: new Date('2026-06-12T12:00Z') };
  const netOf = (held: HeldOrder) => priceOrder(held, quoteOrder(held, priceList), demo).netSubtotalMinor;
  expect(netOf(order)).toBe(1600);

  const amountMinor = discountAmountMinor(discount, tabDiscountBasis(order, priceList));
  expect(netOf({ ...order, discount: { ...discount, amountMinor } })).toBe(total);
});

describe('lines', () => {
  const cheese = { unitPriceMinor: 100, quantity: 2 } as TabDraftItemModifier;
  const burger = { ...plainLine('a', 'burger', 1200), modifiers: [cheese] };

  it.each<[Partial<TabDraftItem>, number]>([
    [{}, 1],
    [{ unitPriceMinor: 450 }, 2],
    [{ note: 'No ice' }, 2],
    [{ expedited: true }, 2],
    [{ discount: discountOf('foc', 0, 400) }, 2],
  ])('a tap on an item held as %o leaves %d', (held, lineCount) => {
    expect(
      mergeLine([{ ...plainLine('a', 'cola', 400), ...held }], plainLine('b', 'cola', 400)),
    ).toHaveLength(lineCount);
  });

  it.each([
    [discountOf('percent', 1000, 100, true), 3300],
    [discountOf('fixed_price', 300, 900), 300],
    [discountOf('amount', 500, 500), 3100],
  ])('work %o out again for a new quantity', (discount, totalMinor) => {
    expect(withLineQuantity({ ...burger, discount }, 3).totalMinor).toBe(totalMinor);
  });

  it('keep their modifiers, and what was already given away, out of a tab discount that excludes modifiers', () => {
    const halfPrice = withLineDiscount({ ...burger, id: 'b' }, discountOf('percent', 5000, 600));
    expect(discountAmountMinor(discountOf('foc', 0, 0, true), tabDiscountTotals([burger, halfPrice]))).toBe(
      1600,
    );
  });
});
