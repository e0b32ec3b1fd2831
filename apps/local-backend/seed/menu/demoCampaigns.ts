import type { IdOf } from './menuTables';

/** The terms of a campaign that runs all week at the till, for everyone, with no limits. Money is in pounds. */
export function campaignTerms<Terms extends object>(terms: Terms) {
  return {
    coverage: ['pos'],
    rewardValue: 0,
    maximumDiscount: null,
    minimumOrder: 0,
    startsOn: '2020-01-01',
    endsOn: '',
    weekdays: [0, 1, 2, 3, 4, 5, 6],
    appliesTo: 'all',
    targetIds: [],
    segment: 'all',
    usePromotionCodes: false,
    combinable: true,
    ...terms,
  };
}

/** One of each reward type. None touches a starter, burger, grill dish or soft drink unless a code is typed. */
export function demoCampaigns(id: IdOf) {
  const inCategory = (title: string) => ({ appliesTo: 'categories', targetIds: [id('category', title)] });
  const cocktails = ['Negroni', 'Margarita', 'Espresso martini', 'Elderflower spritz'];
  return [
    { name: 'Pizza week', rewardType: 'percentage', rewardValue: 20, ...inCategory('Pizza') },
    {
      name: 'Dessert trio',
      rewardType: 'buy-x-get-y',
      buyQuantity: 2,
      giftQuantity: 1,
      giftAnyItem: true,
      ...inCategory('Desserts'),
    },
    {
      name: 'House cocktails',
      rewardType: 'fixed-price',
      rewardValue: 7.5,
      appliesTo: 'items',
      targetIds: cocktails.map((title) => id('item', title)),
    },
    {
      name: 'Espresso on us',
      rewardType: 'free-item',
      giftItemId: id('item', 'Espresso'),
      giftQuantity: 1,
      minimumOrder: 30,
      ...inCategory('Desserts'),
    },
    {
      name: 'Welcome offer',
      rewardType: 'fixed',
      rewardValue: 5,
      minimumOrder: 20,
      usePromotionCodes: true,
      promotionCode: 'WELCOME5',
      combinable: false,
    },
    { name: 'Free delivery over £60', rewardType: 'free-delivery', minimumOrder: 60 },
  ].map(campaignTerms);
}
