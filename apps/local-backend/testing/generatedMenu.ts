import { demoMenu } from '../seed/menu/demoMenu';
import type { ItemPlan, MenuPlan } from '../seed/menu/menuPlan';

const ITEMS_PER_CATEGORY = 50;

/** A menu of any size for benchmarks: the demo's items over and over, as "Dish 1", "Dish 2" and so on. */
export function generatedMenu(itemCount: number): MenuPlan {
  const patterns = demoMenu.categories
    .flatMap(({ items }) => items)
    .filter((item) => typeof item !== 'string');
  const dishes = Array.from({ length: itemCount }, (_, index) => ({
    ...(patterns[index % patterns.length] as ItemPlan),
    title: `Dish ${index + 1}`,
  }));
  return {
    categories: Array.from({ length: Math.ceil(itemCount / ITEMS_PER_CATEGORY) }, (_, index) => ({
      title: `Category ${index + 1}`,
      items: dishes.slice(index * ITEMS_PER_CATEGORY, (index + 1) * ITEMS_PER_CATEGORY),
    })),
    variationGroups: demoMenu.variationGroups,
    // The items that the demo's meals hold are not on this menu, so they become plain options.
    modifierGroups: demoMenu.modifierGroups?.map((group) => ({
      ...group,
      options: group.options.map((option) => ({ ...option, isItem: false })),
    })),
    quickGroups: demoMenu.quickGroups,
  };
}
