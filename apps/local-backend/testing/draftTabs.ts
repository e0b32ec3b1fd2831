/*
 * Puts tabs into a restaurant through the same database functions for opening, saving and firing.
 * The id that the draft helper answers is what the firing helper takes, so a draft comes first.
 */
import type { TestRestaurant } from './createRestaurant';
import type { TestRegister } from './openRegister';

/**
 * In minor units. Every line costs this, so three titles give a subtotal and total of 1500.
 */
const LINE_PRICE = 500;

/** Opens a tab with one line of each title, as if on another till, and answers its id. */
export async function openDraftTab(
  { rpc, restaurantId }: TestRestaurant,
  { registerId, staffId }: TestRegister,
  titles: string[],
  type = 'to_go',
): Promise<string> {
  const { id } = await rpc<{ id: string }>('open_pos_order_tab', {
    p_restaurant_id: restaurantId,
    p_register_id: registerId,
    p_staff_id: staffId,
    p_fulfillment_type: type,
  });
  const plain = { quantity: 1, unitPriceMinor: LINE_PRICE, totalMinor: LINE_PRICE, note: null };
  const unconfigured = { variations: [], modifiers: [], tweaks: [] };
  // The title doubles as the line's id and item id, so a repeated title gives two lines with the
  // same id. Only `dine_in` is saved as a standard tab.
  await rpc('save_pos_tab_draft', {
    p_tab_id: id,
    p_staff_id: staffId,
    p_kind: type === 'dine_in' ? 'standard' : 'quick',
    p_note: '',
    p_items: titles.map((title) => ({ id: title, itemId: title, title, ...plain, ...unconfigured })),
    p_discount: null,
    p_discount_amount: 0,
    p_service_charge_removed: false,
    p_delivery_fee_removed: false,
    p_subtotal_amount: titles.length * LINE_PRICE,
    p_service_charge_amount: 0,
    p_tax_amount: 0,
    p_total_amount: titles.length * LINE_PRICE,
  });
  return id;
}

interface Fire {
  /**
   * Counted from the restaurant's clock, not the machine's. Zero counts as not given.
   */
  inMs?: number;
  rush?: boolean;
  /** The device that is to print the snapshot, if there is one. */
  deviceKey?: string;
  /**
   * Giving one is also what turns printing on.
   */
  snapshot?: object;
}

export async function fireTab(
  { rpc, advanceClock }: TestRestaurant,
  { staffId }: TestRegister,
  tabId: string,
  { inMs, rush = false, deviceKey = 'elsewhere', snapshot }: Fire = {},
): Promise<void> {
  // Advancing by 0 reads the restaurant's clock without moving it: at 12:00, an `inMs` of 60000
  // fires at 12:01.
  await rpc('schedule_pos_ticket_fire', {
    p_tab_id: tabId,
    p_staff_id: staffId,
    p_is_test: false,
    p_course: null,
    p_rush: rush,
    p_print: Boolean(snapshot),
    p_fire_at: inMs ? new Date(Date.parse((await advanceClock(0)).now) + inMs).toISOString() : null,
    p_device_key: deviceKey,
    p_print_snapshot: snapshot ?? null,
  });
}
