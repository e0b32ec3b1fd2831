import { keyValue } from '@/platform/keyValue';
import { type CardLook, parseCardSizes } from '../../model/arrange/cardLook';
import { parsePaletteSettings } from '../../model/palettes/paletteSettings';

const sizesKey = (restaurantId: string) => `korvel-card-sizes:v1:${restaurantId}`;
const paletteKey = (restaurantId: string) => `korvel-item-palettes:v1:${restaurantId}`;

export async function loadCardLook(restaurantId: string): Promise<CardLook> {
  const [sizes, palette] = await Promise.all([
    keyValue.getItem(sizesKey(restaurantId)),
    keyValue.getItem(paletteKey(restaurantId)),
  ]);
  return { sizes: parseCardSizes(sizes), palette: parsePaletteSettings(palette) };
}

export async function saveCardLook(restaurantId: string, { sizes, palette }: CardLook): Promise<void> {
  await keyValue.setItem(sizesKey(restaurantId), JSON.stringify(sizes));
  await keyValue.setItem(paletteKey(restaurantId), JSON.stringify(palette));
}
