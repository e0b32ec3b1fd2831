import { isRecord } from '@/lib/json';
import { createSerialQueue } from '@/lib/serialQueue';
import { keyValue } from '@/platform/keyValue';
import type { Arrangement } from '../../model/arrange/arrangement';
import type { CardLook } from '../../model/arrange/cardLook';
import { cardColor } from '../../model/itemCardView';

/** An arrangement as it is backed up on the device. */
type ArrangeDraft = CardLook & {
  categoryId: string;
  order: string[];
  colors: [string, string | null][];
  darkBevels: [string, number][];
  lightBevels: [string, number][];
};

/** So that a removal always lands after the backups that came before it. */
const inTurn = createSerialQueue();

function draftOf({
  categoryId,
  order,
  sizes,
  palette,
  colors,
  darkBevels,
  lightBevels,
}: Arrangement): ArrangeDraft {
  return {
    categoryId,
    order,
    sizes,
    palette,
    colors: [...colors],
    darkBevels: [...darkBevels],
    lightBevels: [...lightBevels],
  };
}

export function writeArrangeDraft(key: string, arrangement: Arrangement | null): Promise<void> {
  const text = arrangement && JSON.stringify(draftOf(arrangement));
  return inTurn(() => (text === null ? keyValue.removeItem(key) : keyValue.setItem(key, text)));
}

function hasDraftShape(value: unknown): value is ArrangeDraft {
  return (
    isRecord(value) &&
    typeof value.categoryId === 'string' &&
    Boolean(value.sizes && value.palette) &&
    [value.colors, value.darkBevels, value.lightBevels].every(Array.isArray) &&
    Array.isArray(value.order) &&
    value.order.every((id) => typeof id === 'string')
  );
}

function arePairs(entries: unknown[], isValue: (value: unknown) => boolean): boolean {
  return entries.every((entry) => Array.isArray(entry) && typeof entry[0] === 'string' && isValue(entry[1]));
}

function isSound({ colors, darkBevels, lightBevels, palette }: ArrangeDraft): boolean {
  return (
    arePairs(colors, (color) => color === null || (typeof color === 'string' && cardColor(color) !== null)) &&
    arePairs([...darkBevels, ...lightBevels], Number.isFinite) &&
    typeof palette.followTheme === 'boolean' &&
    Boolean(palette.selections)
  );
}

export function parseArrangeDraft(draft: unknown): Arrangement {
  if (!hasDraftShape(draft)) throw new Error('The saved arrangement draft could not be read.');
  if (!isSound(draft)) throw new Error('The saved arrangement draft is invalid.');
  const { colors, darkBevels, lightBevels } = draft;
  return {
    ...draft,
    colors: new Map(colors),
    darkBevels: new Map(darkBevels),
    lightBevels: new Map(lightBevels),
  };
}
