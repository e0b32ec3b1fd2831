/*
 * Defines the choices that menu items refer to by title: variation groups, modifier groups and
 * quick groups. Small helpers turn titles and prices into options, and the groups bound how many
 * can be picked. Titles tie it together, as items name groups, quick groups name modifier groups
 * and meal options name items, so a rename has to reach each of those places.
 */
import type { ModifierGroupPlan, OptionPlan, QuickGroupPlan } from './menuPlan';

/**
 * A price of 0 is written out here, while plain leaves the field off.
 */
const priced = (prices: Record<string, number>): OptionPlan[] =>
  Object.entries(prices).map(([title, price]) => ({ title, price }));
const plain = (...titles: string[]): OptionPlan[] => titles.map((title) => ({ title }));
/**
 * Each title must be that of a planned item. These carry no price, unlike the vanilla shake in the
 * Drink group, which is not bundled and has a price of 200.
 */
const inTheMeal = (...titles: string[]): OptionPlan[] =>
  titles.map((title) => ({ title, isItem: true, bundled: true }));
/**
 * The base price goes with the 10 inch pizza, and 14 inch is 50 more: Mozzarella is 150, then 200.
 * The keys must match the 'Pizza size' group and its option in demoVariationGroups.
 */
const pizzaTopping = (title: string, price: number): OptionPlan => ({
  title,
  price,
  prices: { 'Pizza size': { '14 inch': price + 50 } },
});

/**
 * Makes a choice both required and single, as for Cooking; groups without it set their own bounds
 * or none.
 */
const PICK_ONE = { min: 1, max: 1 };

/**
 * Amounts are extras on the item's price, so an option at 0 leaves it as it is.
 */
export const demoVariationGroups = {
  Patty: { Single: 0, Double: 300 },
  'Pizza size': { '10 inch': 0, '14 inch': 400 },
  Size: { Regular: 0, Large: 80 },
  // Every item with these has its own.
  Cut: {},
  Measure: {},
};

/**
 * Salad, Toppings and Sauces serve the quick groups below, and their lower-case titles read on
 * after a keyword, as in 'No onion'. The groups from Burger to To share make up the two meal
 * deals: the included ones hold what comes with the meal, and the others ask for a pick, with
 * Pizzas set to exactly two.
 */
export const demoModifierGroups: ModifierGroupPlan[] = [
  { title: 'Cooking', ...PICK_ONE, options: plain('Rare', 'Medium rare', 'Medium', 'Well done') },
  {
    title: 'Sauce',
    max: 2,
    options: [
      ...priced({ Peppercorn: 200, Béarnaise: 200, Chimichurri: 150 }),
      { title: 'Bone marrow gravy', price: 250, soldOut: true },
    ],
  },
  {
    title: 'Served with',
    included: true,
    hideTitleInKitchen: true,
    options: plain('Watercress', 'Roast tomato'),
  },
  {
    title: 'Side',
    ...PICK_ONE,
    collapsed: true,
    options: [
      ...plain('Chips', 'Buttered mash', 'New potatoes', 'Green salad'),
      ...priced({ 'Truffle chips': 150, 'Creamed spinach': 100 }),
    ],
  },
  { title: 'Salad', options: plain('onion', 'garlic', 'lettuce', 'tomato', 'pickles') },
  {
    title: 'Toppings',
    options: priced({ cheese: 100, bacon: 150, 'fried egg': 120, avocado: 180, jalapeños: 60 }),
  },
  {
    title: 'Sauces',
    options: priced({ mayo: 0, ketchup: 0, mustard: 0, 'burger sauce': 0, 'chipotle mayo': 50 }),
  },
  { title: 'Bun', ...PICK_ONE, options: priced({ Brioche: 0, Sourdough: 0, 'Gluten-free bun': 100 }) },
  {
    title: 'Extra toppings',
    max: 5,
    multiple: true,
    options: [
      pizzaTopping('Mozzarella', 150),
      pizzaTopping('Nduja', 200),
      pizzaTopping('Mushrooms', 100),
      pizzaTopping('Olives', 100),
      pizzaTopping('Hot honey', 80),
    ],
  },
  { title: 'Base', max: 1, options: priced({ 'Thin crust': 0, 'Gluten-free base': 200 }) },
  {
    title: 'Glaze',
    ...PICK_ONE,
    hideTitleInKitchen: true,
    options: plain('Buffalo', 'Smoky barbecue', 'Honey and soy'),
  },
  { title: 'Dips', max: 3, multiple: true, options: priced({ 'Blue cheese dip': 90, Aioli: 90, Ranch: 90 }) },
  {
    title: 'Add protein',
    max: 2,
    options: priced({ Chicken: 350, Halloumi: 300, 'Hot-smoked salmon': 450 }),
  },
  {
    title: 'Scoops',
    min: 3,
    max: 3,
    multiple: true,
    options: plain('Vanilla', 'Chocolate', 'Salted caramel', 'Raspberry'),
  },
  { title: 'Milk', max: 1, options: priced({ Whole: 0, Skimmed: 0, Oat: 40, Almond: 40 }) },
  {
    title: 'Coffee extras',
    multiple: true,
    max: 4,
    options: priced({ 'Extra shot': 60, 'Vanilla syrup': 50, 'Caramel syrup': 50 }),
  },
  {
    title: 'Burger',
    ...PICK_ONE,
    options: inTheMeal('Classic burger', 'Buttermilk chicken burger', 'Beetroot burger'),
  },
  { title: 'Meal side', included: true, hideTitleInKitchen: true, options: inTheMeal('Skin-on fries') },
  {
    title: 'Drink',
    ...PICK_ONE,
    collapsed: true,
    withoutVariations: true,
    options: [
      ...inTheMeal('Cola', 'Cloudy lemonade', 'Apple juice', 'Still water'),
      { title: 'Vanilla shake', isItem: true, price: 200 },
    ],
  },
  {
    title: 'Pizzas',
    min: 2,
    max: 2,
    withoutVariations: true,
    options: inTheMeal('Margherita', 'Pepperoni', 'Wild mushroom'),
  },
  { title: 'To share', included: true, options: inTheMeal('Garlic flatbread', 'House slaw') },
];

/**
 * Each entry in groups must be the title of a modifier group above. Placement says where a
 * keyword's label goes: before the option in 'Extra cheese', after it in 'mayo on the side', or by
 * itself in 'Cut in half'. Extra is the one keyword with a surcharge, 50 in both groups.
 */
export const demoQuickGroups: QuickGroupPlan[] = [
  {
    title: 'Burger changes',
    groups: ['Salad', 'Toppings', 'Sauces'],
    keywords: [
      { label: 'No', placement: 'prepend', color: '#D5011A', free: true },
      { label: 'Add', placement: 'prepend', color: '#1C9D5E' },
      { label: 'Extra', placement: 'prepend', color: '#0059FF', surcharge: 50 },
      { label: 'Light', placement: 'prepend', color: '#FFC600', free: true },
      { label: 'Allergy', placement: 'prepend', color: '#FF7A27', free: true },
      { label: 'Cut in half', placement: 'standalone', color: '#657385' },
      { label: 'on the side', placement: 'append', color: '#36A8A2' },
    ],
  },
  {
    title: 'Sandwich changes',
    groups: ['Salad', 'Sauces'],
    keywords: [
      { label: 'No', placement: 'prepend', color: '#D5011A', free: true },
      { label: 'Extra', placement: 'prepend', color: '#0059FF', surcharge: 50 },
      { label: 'Toasted', placement: 'standalone', color: '#6C4839' },
    ],
  },
];
