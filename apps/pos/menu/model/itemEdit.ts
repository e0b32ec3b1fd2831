import type { MenuSnapshot } from './menuSnapshot';

export type ItemField = 'name' | 'price';

/** What the backend answers to an edit of a name or a price. */
export type EditedItemRow = {
  id: string;
  title: string;
  price_cents: number;
  variation_id: string | null;
  variation_price_cents: number | null;
};

const MAX_NAME_LENGTH = 160;
const MAX_PRICE_MINOR = 2_147_483_647;

/** The value to send: the trimmed name, or the price in minor units. Throws a sentence for staff. */
export function parseItemEdit(field: ItemField, typed: string): string {
  const text = typed.trim();
  if (field === 'name') {
    if (text === '' || text.length > MAX_NAME_LENGTH)
      throw new Error('Enter an item name between 1 and 160 characters.');
    return text;
  }
  if (!/^\d+([.,]\d{1,2})?$/.test(text))
    throw new Error('Enter a valid price with up to two decimal places.');
  const priceMinor = Math.round(Number(text.replace(',', '.')) * 100);
  if (priceMinor > MAX_PRICE_MINOR) throw new Error('Enter a smaller price.');
  return String(priceMinor);
}

export function withEditedItem(snapshot: MenuSnapshot, row: EditedItemRow): MenuSnapshot {
  const { id, title, price_cents, variation_id, variation_price_cents } = row;
  const items = snapshot.items.map((item) => (item.id === id ? { ...item, title, price_cents } : item));
  if (!variation_id || variation_price_cents === null) return { ...snapshot, items };

  const price = { price_cents: variation_price_cents };
  if (snapshot.itemVariations.some((own) => own.id === variation_id)) {
    const itemVariations = snapshot.itemVariations.map((own) =>
      own.id === variation_id ? { ...own, ...price } : own,
    );
    return { ...snapshot, items, itemVariations };
  }
  const others = snapshot.itemVariationPrices.filter(
    (each) => each.item_id !== id || each.variation_id !== variation_id,
  );
  return { ...snapshot, items, itemVariationPrices: [...others, { item_id: id, variation_id, ...price }] };
}
