import { demoCampaigns } from '@local-backend/seed/menu/demoCampaigns';
import { expect, it } from 'vitest';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { buildConfigurableItems } from '@/menu/model/buildConfigurableItems';
import { getCategoryViews, getMenuViews } from '@/menu/model/menuViews';
import { snapshotOf, titleAsId } from '@/menu/testing/menuFixtures';
import { campaignOf } from '../../testing/campaignOf';
import type { Campaign, CampaignConfiguration } from './campaign';
import { activeCampaigns } from './campaignRules';
import { campaignCardOffer, campaignOptions } from './dealOptions';

type Terms = Partial<CampaignConfiguration>;

const snapshot = snapshotOf();
const itemsById = buildConfigurableItems(snapshot);

function dealsOf(campaigns: Campaign[], { menu = 0, delivery = false } = {}) {
  const categories = getCategoryViews(snapshot, getMenuViews(snapshot)[menu]!);
  return campaignOptions(campaigns, snapshot, categories, itemsById, formatMinorCurrency, delivery);
}

const during = (day_of_week: number, start_time: string, end_time: string) => ({
  schedule: [{ day_of_week, start_time, end_time }],
});

// 12 June 2026 is a Friday.
it.each<[Terms, string, boolean]>([
  [{ startsOn: '2026-06-01', endsOn: '2026-06-30' }, '06-01T00:10', true],
  [{ startsOn: '2026-06-01', endsOn: '2026-06-30' }, '07-01T00:10', false],
  [during(5, '22:00', '02:00'), '06-12T21:59', false],
  [during(5, '22:00', '02:00'), '06-13T01:59', true],
  [during(5, '22:00', '02:00'), '06-13T02:00', false],
  [during(7, '23:00', '01:00'), '06-15T00:30', true],
  [during(5, '12:00:00', '14:00:00'), '06-12T12:00', true],
  [during(5, '09:00', '09:00'), '06-12T03:00', true],
  [{ schedule: [] }, '06-12T12:00', false],
  [{ weekdays: [0] }, '06-15T00:30', true],
  [{ weekdays: [0] }, '06-14T12:00', false],
])('a campaign with %j at %s in London runs: %s', (terms, time, runs) => {
  const running = activeCampaigns(
    [campaignOf('deal', terms)],
    'Europe/London',
    new Date(`2026-${time}+01:00`),
  );
  expect(running.length > 0).toBe(runs);
});

it('lists the deals that the menu and the order type can use', () => {
  const campaigns = demoCampaigns(titleAsId).map((terms) => campaignOf(terms.name, terms as Terms));
  expect(dealsOf(campaigns).map((deal) => [deal.title, deal.subtitle, deal.imageUrl ?? deal.icon])).toEqual([
    ['20% off', 'Pizza', 'pizza'],
    ['3 for 2', 'Desserts', 'cake'],
    ['£7.50 each', '4 items', 'sale'],
    ['Free gift', 'Espresso', 'gift'],
    ['£5.00 off', 'All items', 'sale'],
  ]);
  const atLunch = dealsOf(campaigns, { menu: 1, delivery: true });
  expect(atLunch.map((deal) => deal.title)).toEqual(['Free gift', '£5.00 off', 'Free delivery']);
});

const onTheBar: Terms = { appliesTo: 'categories', targetIds: ['Bar'], rewardValue: 15 };

it.each<[string, Terms[], object]>([
  ['nothing for a reduction of the whole order', [{ rewardValue: 10 }], {}],
  [
    'the lowest price',
    [onTheBar, { rewardType: 'fixed-price', rewardValue: 6 }],
    { dealLabel: '15% off', discountedPriceMinor: 552 },
  ],
  ['no price that depends on the order', [{ ...onTheBar, minimumOrder: 10 }], { dealLabel: '15% off' }],
  [
    'a multibuy by name',
    [{ ...onTheBar, rewardType: 'buy-x-get-y', buyQuantity: 2, giftItemId: 'Cola' }],
    { dealLabel: 'Buy 2, get 1' },
  ],
])('a card in a subcategory shows %s', (_name, all, offer) => {
  const deals = dealsOf(all.map((terms) => campaignOf('deal', terms)));
  const wine = deals[0]!.items.find(({ id }) => id === 'House red')!;
  expect(campaignCardOffer(wine, deals)).toEqual(offer);
});
