import { getSupabaseClient } from '@/backend/client';
import { isPosOffline } from '@/backend/posConnection';
import { readInPages } from '@/backend/readInPages';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { answerOf } from '@/backend/rpc';
import { loadTestMode } from '@/backend/testModeStore';
import { accessToken, readWebApi, requireWebApi, sendWebApi } from '@/backend/webApi';
import { object, objects, wholeNumber } from '@/lib/looseValues';
import {
  queryString,
  type TransactionsPage,
  type TransactionsQuery,
} from '../../model/list/transactionsQuery';
import { isDrawable, type PosTransaction } from '../../model/transaction';

const UNAVAILABLE = 'Connection unavailable.';

function requireConnection() {
  if (isPosOffline()) throw new Error(UNAVAILABLE);
}

const lacksNumber = ({ order }: PosTransaction) => (order.dailyOrderNumber ?? null) === null;

async function withDailyNumbers(restaurantId: string, page: TransactionsPage, signal: AbortSignal) {
  const orderIds = new Set(page.rows.filter(lacksNumber).map(({ order }) => order.id));
  const orders = await readInPages([...orderIds], async (ids) => {
    const read = getSupabaseClient()
      .from('orders')
      .select('id, daily_order_number')
      .eq('restaurant_id', restaurantId)
      .eq('is_test', page.testMode)
      .in('id', ids);
    return objects(await answerOf(read, signal));
  }).catch(() => {
    throw new Error('Daily order numbers could not be loaded. Please try again.');
  });
  const numbers = new Map(orders.map((order) => [order.id, wholeNumber(order.daily_order_number)]));
  const numbered = (row: PosTransaction) => ({
    ...row,
    order: { ...row.order, dailyOrderNumber: numbers.get(row.order.id) ?? null },
  });
  return { ...page, rows: page.rows.map((row) => (lacksNumber(row) ? numbered(row) : row)) };
}

/** One page, searched, filtered and sorted by the server. Without a mode, the device's test mode decides. */
export function loadTransactions(
  restaurantId: string,
  mode: 'live' | 'test' | undefined,
  parent: AbortSignal | undefined,
  query: TransactionsQuery,
): Promise<TransactionsPage> {
  return readWithDeadline(async (signal) => {
    requireConnection();
    const token = await accessToken('Please sign in again to view transactions.');
    requireWebApi('The POS API address is not configured.');
    const chosenMode = mode ?? ((await loadTestMode(restaurantId, signal)) ? 'test' : 'live');

    const path = `/api/pos/transactions?${queryString(restaurantId, chosenMode, query)}`;
    const response = await sendWebApi(path, { token, signal });
    if (response.status === 503) throw new Error(UNAVAILABLE);
    const page = await readWebApi(response, 'Transactions could not be loaded.');
    if (!Number.isSafeInteger(object(page).total) || !Number.isSafeInteger(object(page).page)) {
      throw new Error('The transactions API needs updating to support server-side pages.');
    }
    const { rows, ...answer } = page as TransactionsPage;
    // One odd row is left out, and takes none of the others with it.
    return withDailyNumbers(restaurantId, { ...answer, rows: rows.filter(isDrawable) }, signal);
  }, parent);
}
