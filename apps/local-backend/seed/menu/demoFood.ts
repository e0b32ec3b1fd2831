/*
 * Lists the food of the demo menu as categories of planned items, with prices in pence. Nothing
 * here holds an id: variation, modifier and quick groups are named by title and must match those
 * in demoOptions. Fields that items share are spread in first, so what is written after them wins.
 * The drinks are planned in demoMenu, which joins both lists.
 */
import type { CategoryPlan, ItemPlan } from './menuPlan';

/** Items that have one colour and the same choices, and differ in title and price. */
export function alike(shared: Partial<ItemPlan>, prices: Record<string, number>): ItemPlan[] {
  // Title and price are set after the shared fields and would override them. Items keep the
  // written order, except that a title made only of digits would jump to the front. With a shared
  // colour, { Burrata: 900 } becomes one item of that colour, titled Burrata, at 900.
  return Object.entries(prices).map(([title, price]) => ({ ...shared, title, price }));
}

/**
 * Has no patty choice, so the chicken and meat-free burgers build on it directly.
 */
const burger = { quick: ['Burger changes'], prepMinutes: 12 };
/**
 * Patty lists Single at 0 and Double at 300, so an item's price, such as 1200 for the classic
 * burger, is that of a single.
 */
const beefBurger = { ...burger, color: '#D5011A', variations: [{ group: 'Patty' }] };
/**
 * Prosciutto and rocket replaces the variations as a whole to bring its own 14 inch figure: 1900,
 * where its 1400 plus the group's 400 would give 1800. Its groups and preparation time stay as
 * they are here.
 */
const pizza = { variations: [{ group: 'Pizza size' }], groups: ['Extra toppings', 'Base'], prepMinutes: 10 };
/**
 * Has no variations. Ribeye adds the Cut group and must bring a price for each cut, because that
 * group is empty in demoOptions; its base price of 2600 equals the 8oz cut.
 */
const steak = { color: '#4D1D23', groups: ['Cooking', 'Side', 'Sauce', 'Served with'], prepMinutes: 18 };

/**
 * A bare title, such as 'Burger meal' under Burgers, refers to an item planned in full in another
 * category, here Meal deals, so the two must be renamed together. Titles are also looked up from
 * outside: demoCampaigns targets the categories 'Pizza' and 'Desserts', and the meal groups in
 * demoOptions name items such as 'Garlic flatbread'.
 */
export const demoFood: CategoryPlan[] = [
  {
    title: 'Starters',
    icon: 'bowl',
    items: [
      ...alike(
        { color: '#1C9D5E', prepMinutes: 3 },
        { 'Marinated olives': 400, 'Padrón peppers': 600, Burrata: 900 },
      ),
      ...alike(
        { color: '#FF9F21', prepMinutes: 6 },
        { 'Garlic flatbread': 550, 'Soup of the day': 650, 'Halloumi fries': 700 },
      ),
      ...alike(
        { color: '#394B6C', prepMinutes: 8 },
        { Calamari: 850, 'King prawns': 950, 'Crab on toast': 1050 },
      ),
      { title: 'Chicken wings', price: 800, color: '#D5011A', prepMinutes: 10, groups: ['Glaze', 'Dips'] },
      { title: 'Scotch egg', price: 650, color: '#D5011A', prepMinutes: 8 },
      { title: 'Scallops', price: 1250, color: '#394B6C', status: 'out_of_stock' },
    ],
  },
  {
    title: 'Burgers',
    icon: 'burger',
    items: [
      ...alike(beefBurger, { 'Classic burger': 1200, Cheeseburger: 1300, 'Smokehouse burger': 1450 }),
      {
        ...beefBurger,
        title: 'Build your own burger',
        price: 1100,
        color: '#4D1D23',
        groups: ['Bun', 'Cooking'],
      },
      ...alike(
        { ...burger, color: '#FF9F21' },
        { 'Buttermilk chicken burger': 1300, 'Hot honey chicken burger': 1400 },
      ),
      ...alike({ ...burger, color: '#1C9D5E' }, { 'Beetroot burger': 1200, 'Halloumi burger': 1250 }),
      'Burger meal',
    ],
  },
  {
    title: 'Grill',
    icon: 'flame',
    items: [
      {
        ...steak,
        title: 'Ribeye',
        price: 2600,
        stock: 14,
        variations: [
          {
            group: 'Cut',
            own: { '8oz': 2600, '12oz': 3400 },
            modifierPrices: { '12oz': { Peppercorn: 250 } },
          },
        ],
      },
      ...alike(steak, { Sirloin: 2400, 'Flat iron': 1800 }),
      ...alike(
        { color: '#6C4839', groups: ['Side'], prepMinutes: 20 },
        { 'Half chicken': 1650, 'Lamb chops': 2200 },
      ),
      ...alike({ color: '#394B6C', prepMinutes: 15 }, { 'Fish and chips': 1600, 'Sea bass': 1950 }),
      { title: 'Cauliflower steak', price: 1400, color: '#1B452A', prepMinutes: 15 },
    ],
  },
  {
    title: 'Pizza',
    icon: 'pizza',
    items: [
      ...alike(
        { ...pizza, color: '#1C9D5E' },
        { Margherita: 1000, 'Wild mushroom': 1250, 'Four cheese': 1300 },
      ),
      ...alike({ ...pizza, color: '#4D1D23' }, { Pepperoni: 1200, Diavola: 1300 }),
      {
        ...pizza,
        title: 'Prosciutto and rocket',
        price: 1400,
        color: '#4D1D23',
        variations: [{ group: 'Pizza size', prices: { '14 inch': 1900 } }],
      },
    ],
  },
  {
    title: 'Lunch',
    icon: 'bread',
    items: alike(
      { color: '#C9B4AF', quick: ['Sandwich changes'], prepMinutes: 7 },
      { 'Club sandwich': 950, 'Steak sandwich': 1200, 'Fish finger roll': 900 },
    ),
    subcategories: {
      Salads: alike(
        { color: '#AFC9B4', groups: ['Add protein'], prepMinutes: 5 },
        { 'Caesar salad': 950, 'Greek salad': 900, 'Grain bowl': 1050 },
      ),
    },
  },
  {
    title: 'Meal deals',
    icon: 'cutlery',
    items: [
      {
        title: 'Burger meal',
        price: 1650,
        color: '#0059FF',
        prepMinutes: 14,
        groups: ['Burger', 'Meal side', 'Drink'],
      },
      {
        title: 'Pizza night for two',
        price: 2800,
        color: '#0039A2',
        prepMinutes: 15,
        groups: ['Pizzas', 'To share'],
      },
    ],
  },
  {
    title: 'Sides',
    icon: 'carrot',
    items: [
      ...alike(
        { color: '#FF9F21', variations: [{ group: 'Size' }] },
        { 'Skin-on fries': 400, 'Sweet potato fries': 450 },
      ),
      ...alike({ color: '#FF9F21' }, { 'Onion rings': 450, 'Mac and cheese': 550 }),
      ...alike({ color: '#658574' }, { 'House slaw': 350, 'Charred broccoli': 500, 'Side salad': 400 }),
    ],
  },
  {
    title: 'Desserts',
    icon: 'cake',
    items: [
      ...alike(
        { color: '#EDC9D5', prepMinutes: 5 },
        { 'Sticky toffee pudding': 750, 'Chocolate brownie': 700, Cheesecake: 750 },
      ),
      ...alike({ color: '#F2E5B8' }, { 'Lemon tart': 700, 'Cheese board': 1100 }),
      ...alike({ color: '#D8CDF0' }, { Affogato: 550 }),
      { title: 'Ice cream', price: 600, color: '#D8CDF0', groups: ['Scoops'] },
      { title: 'Box of fudge', price: 500, color: '#F5D5BF', tax: 'zero' },
    ],
  },
];
