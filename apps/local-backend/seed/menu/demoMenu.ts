/*
 * Plans the drinks and joins them with the food and the option groups into one menu plan.
 * Categories are defined once and listed by title in the main menu, the lunch menu or both, so a
 * title listed there must match a defined category. Subcategories such as Beer and Salads are not
 * listed, as they sit inside their parent.
 */
import { alike, demoFood } from './demoFood';
import { demoModifierGroups, demoQuickGroups, demoVariationGroups } from './demoOptions';
import type { CategoryPlan, ItemPlan, MenuPlan } from './menuPlan';

const sized = { variations: [{ group: 'Size' }] };

/**
 * The Measure group has no options of its own, so each drink brings its full prices. The item's
 * price is the lowest of them: Pint 620 and Half 330 give 330. At least one measure is needed, as
 * Math.min of nothing is Infinity.
 */
const poured = (title: string, color: string, measures: Record<string, number>): ItemPlan => ({
  title,
  color,
  price: Math.min(...Object.values(measures)),
  variations: [{ group: 'Measure', own: measures }],
});

/**
 * demoCampaigns finds the four cocktails and Espresso by title, so a rename has to be made there
 * too.
 */
const demoDrinks: CategoryPlan[] = [
  {
    title: 'Soft drinks',
    icon: 'soda',
    items: [
      ...alike({ ...sized, color: '#0059FF' }, { Cola: 320, 'Cloudy lemonade': 340 }),
      ...alike({ color: '#4D8BFF' }, { 'Still water': 250, 'Sparkling water': 250, 'Ginger beer': 380 }),
      ...alike({ color: '#FF9F21' }, { 'Apple juice': 350, 'Orange juice': 350 }),
      ...alike({ color: '#C9B4AF' }, { 'Vanilla shake': 550 }),
    ],
  },
  {
    title: 'Coffee & tea',
    icon: 'coffee',
    items: [
      ...alike({ color: '#6C4839' }, { Espresso: 260, Americano: 300 }),
      ...alike(
        { ...sized, color: '#856E65', groups: ['Milk', 'Coffee extras'] },
        { 'Flat white': 350, Latte: 360, Cappuccino: 360 },
      ),
      ...alike({ color: '#658574' }, { 'Breakfast tea': 280, 'Mint tea': 280 }),
    ],
  },
  {
    title: 'Bar',
    icon: 'wine',
    items: alike(
      { color: '#36A8A2' },
      { Negroni: 1000, Margarita: 1000, 'Espresso martini': 1100, 'Elderflower spritz': 950 },
    ),
    subcategories: {
      Beer: [
        poured('Harbour lager', '#FF9F21', { Pint: 620, Half: 330 }),
        poured('Lantern pale ale', '#FF9F21', { Pint: 660, Half: 350 }),
        poured('Orchard cider', '#FF9F21', { Pint: 600, Half: 320 }),
      ],
      Wine: [
        poured('House red', '#4D1D23', { '175ml': 650, '250ml': 880, Bottle: 2500 }),
        poured('Malbec', '#4D1D23', { '175ml': 850, '250ml': 1150, Bottle: 3300 }),
        poured('House white', '#F2E5B8', { '175ml': 650, '250ml': 880, Bottle: 2500 }),
        poured('Provence rosé', '#EDC9D5', { '175ml': 800, '250ml': 1100, Bottle: 3100 }),
      ],
    },
  },
];

/**
 * Menu days run from 1 to 7, unlike the weekdays of a campaign, which run from 0 to 6.
 */
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];
/**
 * Taken from the plan, so a new drinks category joins the main menu by itself; the lunch menu
 * names its drinks by hand.
 */
const DRINKS = demoDrinks.map(({ title }) => title);

/** A neighbourhood grill, with something to try for every way in which an item can be configured. */
export const demoMenu: MenuPlan = {
  menus: [
    {
      title: 'Main menu',
      hours: [{ days: EVERY_DAY, from: '12:00', to: '22:30' }],
      categories: ['Starters', 'Burgers', 'Grill', 'Pizza', 'Meal deals', 'Sides', 'Desserts', ...DRINKS],
    },
    {
      title: 'Lunch menu',
      hours: [{ days: [1, 2, 3, 4, 5], from: '11:30', to: '15:00' }],
      categories: ['Lunch', 'Meal deals', 'Sides', 'Soft drinks', 'Coffee & tea'],
    },
  ],
  categories: [...demoFood, ...demoDrinks],
  variationGroups: demoVariationGroups,
  modifierGroups: demoModifierGroups,
  quickGroups: demoQuickGroups,
};
