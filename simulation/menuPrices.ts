import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { sumBy } from '@/lib/collections';

/** Fixed, on every bill. */
export const SERVICE_CHARGE_MINOR = 300;

export type PriceOf = (dishes: readonly string[]) => number;

/** What a guest works out from the printed menu, with none of the app's pricing. No campaign touches their dishes. */
export async function readMenuPrices({ sql }: TestRestaurant): Promise<PriceOf> {
  const items = await sql<{ title: string; price_cents: number }>('select title, price_cents from items');
  const prices = new Map(items.map((item) => [item.title, item.price_cents]));
  return (dishes) => sumBy(dishes, (dish) => prices.get(dish) ?? Number.NaN) + SERVICE_CHARGE_MINOR;
}
