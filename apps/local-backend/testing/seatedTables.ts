import { randomUUID } from 'node:crypto';
import type { TestRestaurant } from './createRestaurant';
import { fireTab } from './fireTab';
import type { TestRegister } from './openRegister';
import { sampleLine, saveLines } from './sampleTab';

/** Guests at a table of the seeded floor, with no booking, served from the given register. */
export async function seatTable(
  restaurant: TestRestaurant,
  register: TestRegister,
  table: string,
  guests = 2,
) {
  const { restaurantId, seeded, sql, rpc } = restaurant;
  const { staffId } = register;
  const id = await sql.value<string>(
    'insert into table_sessions (restaurant_id, table_id, guest_count) values ($1, $2, $3) returning id',
    [restaurantId, seeded.floor.tableIds[table], guests],
  );
  const at = { p_restaurant_id: restaurantId, p_session_id: id };

  const save = (tabId: string, lines: { totalMinor: number }[]) =>
    saveLines(restaurant, { id: tabId, staffId }, lines, {
      p_kind: 'standard',
      p_service_charge_removed: true,
      // Such dishes are on no menu. A till that opens the ticket would save this again.
      p_tax_amount: 0,
    });

  /** Answers the tab's id. */
  async function addDraft(lines: { totalMinor: number }[] = [sampleLine('Soup', 650)]) {
    const request = { ...register.at, ...at, p_staff_id: staffId, p_request_id: randomUUID() };
    const tab = await rpc<{ id: string }>('open_pos_session_ticket', request);
    await save(tab.id, lines);
    return tab.id;
  }

  async function addFired(lines?: { totalMinor: number }[]) {
    const tabId = await addDraft(lines);
    await fireTab(restaurant, register, tabId);
    return tabId;
  }

  async function callWithRevision(name: string, params: object, call = rpc) {
    const { revision } = await rpc<{ revision: number }>('get_pos_table_checkout', at);
    return call(name, { ...at, p_staff_id: staffId, p_revision: revision, ...params });
  }

  const change = (action: string, value: unknown) =>
    callWithRevision('update_pos_table_summary', { p_action: action, p_value: value });

  /** Pays the whole table by card, from any device. */
  function pay(device: Pick<TestRestaurant, 'rpc'> = restaurant) {
    const payment = {
      p_request_id: randomUUID(),
      p_method: 'card',
      p_cash_received: 0,
      p_tip: 0,
      p_is_test: false,
    };
    return callWithRevision('complete_pos_table_payment', payment, device.rpc);
  }

  return { id, at, save, addDraft, addFired, change, pay };
}

/** The names of the open sessions, such as "T1/T2". */
export const seatedTables = ({ sql, restaurantId }: TestRestaurant) =>
  sql.value<string[]>(
    `select coalesce(jsonb_agg(private.session_name(s) order by private.session_name(s)), '[]')
     from table_sessions s where restaurant_id = $1 and ended_at is null`,
    [restaurantId],
  );
