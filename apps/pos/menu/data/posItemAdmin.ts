import { callRpc } from '@/backend/rpc';
import type { ItemColorRow } from '../model/arrange/arrangement';
import type { EditedItemRow, ItemField } from '../model/itemEdit';
import type { ItemStatus } from '../model/menuSnapshot';

/** By then the news of a change has come back from the backend. */
const NEWS_WITHIN_MS = 5_000;
let changedAt = -Infinity;

export const hasJustChangedMenu = () => performance.now() - changedAt < NEWS_WITHIN_MS;

const changeMenu: typeof callRpc = (...request) => {
  changedAt = performance.now();
  return callRpc(...request);
};

export async function updatePosItemColors(
  restaurantId: string,
  items: ItemColorRow[],
  signal?: AbortSignal,
): Promise<void> {
  await changeMenu('update_pos_item_colors', { p_restaurant_id: restaurantId, p_items: items }, signal);
}

export async function reorderPosCategoryItems(
  categoryId: string,
  itemIds: string[],
  signal?: AbortSignal,
): Promise<void> {
  await changeMenu('reorder_category_items', { p_category_id: categoryId, p_item_ids: itemIds }, signal);
}

export async function updatePosItemAvailability(
  restaurantId: string,
  itemId: string,
  status: ItemStatus,
): Promise<void> {
  await changeMenu('update_pos_item_availability', {
    p_item_id: itemId,
    p_restaurant_id: restaurantId,
    p_status: status,
  });
}

export async function updatePosItemDetails(
  restaurantId: string,
  itemId: string,
  field: ItemField,
  value: string,
  variationId?: string,
): Promise<EditedItemRow> {
  const row = await changeMenu('update_pos_item_details', {
    p_restaurant_id: restaurantId,
    p_item_id: itemId,
    p_field: field,
    p_value: value,
    p_variation_id: variationId ?? null,
  });
  return row as EditedItemRow;
}
