import { getSupabaseClient } from '@/backend/client';
import { readInPages } from '@/backend/readInPages';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { answerOf, backendErrorCode, callRpc, isRefusal } from '@/backend/rpc';
import { isRecord, sameJson } from '@/lib/json';
import { createSerialQueue } from '@/lib/serialQueue';
import { createKeyedFlights } from '@/lib/singleFlight';
import { isTableTicket, type Tab, type TabRow, tabFromRow, type VoidReason } from '../model/tab';
import { type StoredOrder, type TabDraft, type TabDraftSave, tabDraftFrom } from '../model/tabDraft';
import type { DeliveryDetails, OrderType } from '../model/tabTypes';
import {
  assertTabDraftWritable,
  isLastTabSave,
  isTabDraftKnown,
  queueTabEditRequest,
  rememberAttemptedTabDraft,
  rememberSavedTabDraft,
} from './tabDraftWrites';

/** Staff are waiting for this, and are told of the failure without it. */
const LAST_LOOK_MS = 4_000;

type AtRegister = { restaurantId: string; registerId: string; staffId: string };
type NewTab = AtRegister & { fulfillmentType?: OrderType; deliveryDetails?: DeliveryDetails | null };

const registerKey = ({ restaurantId, registerId }: AtRegister) => `${restaurantId}:${registerId}`;
const tabsOf = (answer: unknown) => ((answer ?? []) as TabRow[]).map(tabFromRow);

/** The tab that a backend function answered. */
export function tabOf(answer: unknown, missingMessage = 'The tab could not be updated.'): Tab {
  if (!isRecord(answer)) throw new Error(missingMessage);
  return tabFromRow(answer as TabRow);
}

export async function getActiveDayDraftTabs(restaurantId: string, signal?: AbortSignal): Promise<Tab[]> {
  return tabsOf(await callRpc('get_active_day_pos_drafts', { p_restaurant_id: restaurantId }, signal));
}

const searches = createKeyedFlights<Tab | null>();
const newTabIds = new Set<string>();

/** The counter order that a new till starts with, if one was opened at it. Another till's would be locked there. */
export function getCurrentQsrTab(at: AtRegister): Promise<Tab | null> {
  return searches(registerKey(at), async () => {
    const drafts = await getActiveDayDraftTabs(at.restaurantId);
    return drafts.find((tab) => !isTableTicket(tab) && tab.registerId === at.registerId) ?? null;
  });
}

/** A request for a new tab went unheard. It may have opened one, which would stay empty. */
let wasUnheard = false;

/** The tab of such a request. It opens like any other, in case it is not new after all. */
async function findUnheardTab({ restaurantId, registerId, fulfillmentType, deliveryDetails }: NewTab) {
  const drafts = await getActiveDayDraftTabs(restaurantId);
  return drafts.find(
    (tab) =>
      tab.registerId === registerId &&
      !isTableTicket(tab) &&
      tab.subtotalAmount === 0 &&
      tab.fulfillmentType === (fulfillmentType ?? 'to_go') &&
      sameJson(tab.deliveryDetails, deliveryDetails ?? null) &&
      !isTabDraftKnown(tab.id),
  );
}

/** One at a time: two orders must not find the same unheard tab. */
const openings = createSerialQueue();

export const createQsrTab = (request: NewTab): Promise<Tab> => openings(() => findOrOpenTab(request));

async function findOrOpenTab(request: NewTab): Promise<Tab> {
  const unheard = wasUnheard && (await findUnheardTab(request));
  wasUnheard = false;
  if (unheard) {
    // The next search must not find it for another order.
    rememberSavedTabDraft(unheard.id, tabDraftFrom(null));
    return unheard;
  }
  try {
    const answer = await callRpc('open_pos_order_tab', {
      p_restaurant_id: request.restaurantId,
      p_register_id: request.registerId,
      p_staff_id: request.staffId,
      p_fulfillment_type: request.fulfillmentType ?? 'to_go',
      p_delivery_details: request.deliveryDetails ?? null,
    });
    return rememberNewTab(tabOf(answer, 'The tab could not be opened.'));
  } catch (error) {
    wasUnheard = !isRefusal(error);
    throw error;
  }
}

/** This device has just opened the tab for its own screen, so nobody else can have been at it. */
function rememberNewTab(tab: Tab): Tab {
  rememberSavedTabDraft(tab.id, tabDraftFrom(null));
  newTabIds.add(tab.id);
  return tab;
}

export const isNewTab = (tabId: string): boolean => newTabIds.has(tabId);

/** True once for such a tab: its first lines exist only on the screen. */
export const consumeNewlyCreatedTab = (tabId: string): boolean => newTabIds.delete(tabId);

export async function getPosTabStatus(tabId: string, signal?: AbortSignal): Promise<string | null> {
  const query = getSupabaseClient().from('tabs').select('status').eq('id', tabId).maybeSingle();
  return ((await answerOf(query, signal)) as { status: string } | null)?.status ?? null;
}

export async function getPosTabDraft(tabId: string, signal?: AbortSignal): Promise<TabDraft> {
  return tabDraftFrom(await callRpc('get_pos_tab_draft', { p_tab_id: tabId }, signal));
}

export async function getPosTab(tabId: string, signal?: AbortSignal): Promise<Tab> {
  const query = getSupabaseClient().from('tabs').select('*').eq('id', tabId).maybeSingle();
  return tabOf(await answerOf(query, signal), 'This order is no longer available.');
}

export async function getStoredOrder(tabId: string, signal?: AbortSignal): Promise<StoredOrder> {
  const [tab, draft] = await Promise.all([getPosTab(tabId, signal), getPosTabDraft(tabId, signal)]);
  return { tab, draft };
}

async function sendDraft(draft: TabDraftSave) {
  assertTabDraftWritable(draft.tabId);
  if (isLastTabSave(draft)) return;
  rememberAttemptedTabDraft(draft.tabId, draft);
  await callRpc('save_pos_tab_draft', {
    p_tab_id: draft.tabId,
    p_staff_id: draft.staffId,
    p_kind: draft.kind,
    p_note: draft.note,
    p_items: draft.items,
    p_discount: draft.discount,
    p_discount_amount: draft.discountAmountMinor,
    p_service_charge_removed: draft.serviceChargeRemoved,
    p_delivery_fee_removed: draft.deliveryFeeRemoved,
    p_subtotal_amount: draft.subtotalAmountMinor,
    p_service_charge_amount: draft.serviceChargeAmountMinor,
    p_tax_amount: draft.taxAmountMinor,
    p_total_amount: draft.totalAmountMinor,
  });
  rememberSavedTabDraft(draft.tabId, draft, draft);
}

/** The newest draft of each tab that waits for its turn. */
const waitingSaves = new Map<string, { draft: TabDraftSave; sent: Promise<void> }>();

/** Of the drafts that wait for one tab only the newest is sent. Whoever saved an older one is answered with that. */
export function savePosTabDraft(draft: TabDraftSave): Promise<void> {
  const { tabId } = draft;
  async function sendNewest() {
    const newest = waitingSaves.get(tabId)?.draft ?? draft;
    waitingSaves.delete(tabId);
    await sendDraft(newest);
  }
  const sent = waitingSaves.get(tabId)?.sent ?? queueTabEditRequest(sendNewest);
  waitingSaves.set(tabId, { draft, sent });
  return sent;
}

/** The restaurant's open tabs that have not become orders, oldest first. */
export async function getOpenDraftTabs(
  restaurantId: string,
  signal?: AbortSignal,
  withLines = false,
): Promise<Tab[]> {
  const open = await callRpc(
    'get_open_pos_tabs',
    { p_restaurant_id: restaurantId, p_register_id: null },
    signal,
  );
  const openIds = ((open ?? []) as { id: string }[]).map(({ id }) => id);
  const client = getSupabaseClient();
  const orders = await readInPages(openIds, async (ids) => {
    const page = client.from('orders').select('pos_tab_id').in('pos_tab_id', ids);
    return (await answerOf(page, signal)) as { pos_tab_id: string }[];
  });
  const orderedIds = new Set(orders.map((order) => order.pos_tab_id));
  const draftIds = openIds.filter((id) => !orderedIds.has(id));

  const columns: string = withLines ? '*,tab_items!inner(id)' : '*';
  const drafts = await readInPages(draftIds, async (ids) => {
    const page = client.from('tabs').select(columns).in('id', ids).order('opened_at');
    return (await answerOf(page, signal)) as unknown as TabRow[];
  });
  return drafts.map(tabFromRow);
}

/**
 * Staff must not read that a change failed which was made, so the tab is asked after a lost answer. Null when that
 * fails too, or the backend has refused the change.
 */
async function lookAfter<Found>(
  error: unknown,
  read: (signal: AbortSignal) => Promise<Found>,
): Promise<Found | null> {
  if (backendErrorCode(error)) return null;
  return readWithDeadline(read, undefined, LAST_LOOK_MS).catch(() => null);
}

async function setFulfillment(
  name: string,
  params: { p_tab_id: string; [param: string]: unknown },
  orderType: OrderType,
  details: DeliveryDetails | null,
): Promise<Tab> {
  try {
    return tabOf(await queueTabEditRequest(() => callRpc(name, params)));
  } catch (error) {
    const tab = await lookAfter(error, (signal) => getPosTab(params.p_tab_id, signal));
    const isMade =
      tab?.fulfillmentType === orderType && !isTableTicket(tab) && sameJson(tab.deliveryDetails, details);
    if (isMade) return tab;
    throw error;
  }
}

export function changeTabOrderType(
  restaurantId: string,
  tabId: string,
  orderType: OrderType,
  details: DeliveryDetails | null = null,
): Promise<Tab> {
  const params = {
    p_restaurant_id: restaurantId,
    p_tab_id: tabId,
    p_fulfillment_type: orderType,
    p_delivery_details: details,
  };
  return setFulfillment('change_pos_tab_order_type', params, orderType, details);
}

export function updateDeliveryDetails(tabId: string, details: DeliveryDetails): Promise<Tab> {
  const params = { p_tab_id: tabId, p_details: details };
  return setFulfillment('update_pos_delivery_details', params, 'delivery', details);
}

export async function voidPosDraftTab(
  restaurantId: string,
  tabId: string,
  staffId: string,
  reason?: VoidReason,
): Promise<void> {
  const params = {
    p_restaurant_id: restaurantId,
    p_tab_id: tabId,
    p_staff_id: staffId,
    ...(reason && { p_reason: reason }),
  };
  try {
    await callRpc('void_pos_draft_tab', params);
  } catch (error) {
    const status = await lookAfter(error, (signal) => getPosTabStatus(tabId, signal));
    if (status !== 'voided') throw error;
  }
}
