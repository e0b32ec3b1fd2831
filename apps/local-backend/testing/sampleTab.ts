/*
 * Builds tab lines and saves them through the database functions, working out the totals from the
 * lines. Opening a sample tab goes through the same save, so both paths send the same shape of
 * draft.
 */
import type { TestRestaurant } from './createRestaurant';
import type { TestRegister } from './openRegister';

/**
 * Only `rpc` is needed, so another device of the restaurant can be the caller.
 */
type Caller = Pick<TestRestaurant, 'rpc'>;

export function sampleLine(title: string, unitPriceMinor: number, quantity = 1) {
  // Two at 650 make 1300.
  const totalMinor = unitPriceMinor * quantity;
  const choices = { variations: [], modifiers: [], tweaks: [], note: null };
  return { id: title, itemId: title, title, quantity, unitPriceMinor, totalMinor, ...choices };
}

/** Saves the lines as the app would; `overrides` are parameters of `save_pos_tab_draft`. */
export function saveLines(
  { rpc }: Caller,
  tab: { id: string; staffId: string },
  lines: { totalMinor: number }[],
  overrides: object = {},
) {
  const total = lines.reduce((sum, line) => sum + line.totalMinor, 0);
  // The tax is the part already inside the total, a sixth of it as with a 20% rate: 650 gives 108,
  // and the total stays 650. `overrides` come last and so win.
  return rpc('save_pos_tab_draft', {
    p_tab_id: tab.id,
    p_staff_id: tab.staffId,
    p_kind: 'quick',
    p_note: '',
    p_items: lines,
    p_discount: null,
    p_discount_amount: 0,
    p_service_charge_removed: false,
    p_delivery_fee_removed: false,
    p_subtotal_amount: total,
    p_service_charge_amount: 0,
    p_tax_amount: Math.round(total / 6),
    p_total_amount: total,
    ...overrides,
  });
}

/** An open counter order with these lines saved; `options` are parameters of `open_pos_order_tab`. */
export async function openSampleTab(
  caller: Caller,
  { at, staffId }: TestRegister,
  lines = [sampleLine('Soup', 650)],
  options: object = {},
) {
  const { id } = await caller.rpc<{ id: string }>('open_pos_order_tab', {
    ...at,
    p_staff_id: staffId,
    ...options,
  });
  // Keeps the staff member with the id, as later calls to `saveLines` need both.
  const tab = { id, staffId };
  await saveLines(caller, tab, lines);
  return tab;
}
