import { keyValue } from '@/platform/keyValue';
import { readStored } from '@/session/data/storedValues';
import { type CardLook, parseCardSizes } from '../../model/arrange/cardLook';
import { parsePaletteSettings } from '../../model/palettes/paletteSettings';

const sizesKey = (restaurantId: string) => `korvel-card-sizes:v1:${restaurantId}`;
const paletteKey = (restaurantId: string) => `korvel-item-palettes:v1:${restaurantId}`;

export async function loadCardLook(restaurantId: string): Promise<CardLook> {
  const [sizes, palette] = await Promise.all([
    readStored(keyValue, sizesKey(restaurantId), parseCardSizes),
    readStored(keyValue, paletteKey(restaurantId), parsePaletteSettings),
  ]);
  return { sizes: sizes ?? {}, palette: palette ?? parsePaletteSettings(null) };
}

export async function saveCardLook(restaurantId: string, { sizes, palette }: CardLook): Promise<void> {
  await keyValue.setItem(sizesKey(restaurantId), JSON.stringify(sizes));
  await keyValue.setItem(paletteKey(restaurantId), JSON.stringify(palette));
}
