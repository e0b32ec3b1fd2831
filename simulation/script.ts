// Everything that is left to chance is drawn here, before the day begins.

const DISHES = ['Calamari', 'Marinated olives', 'Burrata', 'Scotch egg', 'Cauliflower steak', 'Box of fudge'];
/** Asked for on second thoughts, and so easy to tell from the rest. */
export const EXTRA_DISH = 'King prawns';
const ENDINGS = [
  'cash',
  'cash',
  'cash',
  'card',
  'card',
  'card',
  'pay later',
  'fire',
  'fire',
  'void',
  'link',
  'given-up link',
  'changed method',
  'table',
  'fire at a table',
] as const;

const MISHAPS = [
  'lost request',
  'lost answer',
  'lost answer',
  'slow answer',
  'late request',
  'network cut',
  'power cut before the request',
  'power cut before the answer',
  'power cut after the answer',
  'lock',
] as const;
const PRINTER_MISHAPS = [
  'unplugged',
  'not-sent',
  'partial',
  'interrupted',
  'power cut while printing',
] as const;

const COUNTER_ENDINGS = ['cash', 'card', 'pay later', 'fire'] as const;
const AT_A_TABLE = ['fire at a table', 'table'] as const;
const EATS_FIRST = ['pay later', 'fire', ...AT_A_TABLE] as const;
/** What else can happen in the middle of a visit (`staff/twists.ts`), each with the endings that it fits. */
const TWISTS = {
  'late save': [...COUNTER_ENDINGS, 'table', 'link'],
  'dish added while the link is out': ['changed method'],
  'second till looks in': COUNTER_ENDINGS,
  'dish added while cut off': COUNTER_ENDINGS,
  'moved table': ['fire at a table'],
  'token expires offline': ENDINGS,
  'dish after an unanswered fire': ['fire'],
  'dish added under an open checkout': ['cash', 'card', 'pay later'],
  'pay later after an unanswered payment': ['pay later'],
  'draft paid elsewhere after an unanswered payment': ['cash', 'card'],
  'paid at two tills at once': EATS_FIRST,
  'paid elsewhere after an unanswered payment': EATS_FIRST,
  'tables joined after an unanswered payment': AT_A_TABLE,
  'ticket moved after an unanswered payment': AT_A_TABLE,
  'day closed': ENDINGS,
  refund: ['link'],
} satisfies Record<string, readonly Ending[]>;

const REQUEST_FAULT_SHARE = 0.3;
// In rotation, so that a short day meets them all. Neither is a multiple of the number of tills.
const ORDERS_PER_PRINTER_MISHAP = 11;
const ORDERS_PER_TWIST = 4;
const ORDERS_PER_BACKEND_CRASH = 250;

export type Ending = (typeof ENDINGS)[number];
export type Twist = keyof typeof TWISTS;
export type PrinterMishap = (typeof PRINTER_MISHAPS)[number];

/** Strikes the till's next request whose address holds `at`. */
export type RequestFault = { at: string; mishap: (typeof MISHAPS)[number] | 'backend crash' };

export interface Guest {
  /** Typed as the order's note, by which the order and its ticket are found again. */
  name: string;
  dishes: [string, ...string[]];
  ending: Ending;
  /** How the order is paid in the end. A link is paid by card. */
  tender: 'cash' | 'card';
  tipMinor: number;
  /** After a failure, staff leave the order and look for it among the drafts instead of pressing again. */
  cancelsOnFailure: boolean;
  faults: RequestFault[];
  twist?: Twist;
  printerMishap?: PrinterMishap;
  /** How long a cut network stays so, and a faulty printer once the guest has been served. */
  outageMs: number;
}

const PAYMENT_CALLS = { cash: 'complete_pos_cash', card: 'complete_pos_external_card' };
const TABLE_PAYMENT_CALL = 'complete_pos_table_payment';
const FIRE_CALLS = ['schedule_pos_ticket_fire', 'process_pos_ticket', 'ack_pos_ticket'];
const TABLE_CALLS = ['get_pos_table_checkout', TABLE_PAYMENT_CALL, '/api/pos/orders'];

export const paysByLink = (ending: Ending) => ending === 'link' || ending === 'given-up link';
export const getsLink = (ending: Ending) => paysByLink(ending) || ending === 'changed method';
export const paysLast = (ending: Ending) => EATS_FIRST.some((each) => each === ending);
export const sitsAtTable = (ending: Ending) => AT_A_TABLE.some((each) => each === ending);

export const paymentCallOf = ({ ending, tender }: Pick<Guest, 'ending' | 'tender'>) =>
  sitsAtTable(ending) ? TABLE_PAYMENT_CALL : PAYMENT_CALLS[tender];

function closingCalls({ ending, tender }: Pick<Guest, 'ending' | 'tender'>): string[] {
  const payment = PAYMENT_CALLS[tender];
  if (ending === 'void') return ['void_pos_draft_tab'];
  if (ending === 'pay later') return ['submit_pos_pay_later', payment];
  if (ending === 'fire') return [...FIRE_CALLS, payment];
  if (ending === 'fire at a table') return [...FIRE_CALLS, ...TABLE_CALLS];
  if (ending === 'table') return TABLE_CALLS;
  if (ending === 'changed method') return ['/api/pos/paylink', 'get_pos_tab_draft', payment];
  return paysByLink(ending)
    ? ['/api/pos/paylink', '/api/pos/paylink?', 'pos_payment_link_status', '/api/pos/orders']
    : [payment];
}

function tenderFor(ending: Ending, byChoice: Guest['tender']): Guest['tender'] {
  if (ending === 'cash' || ending === 'card') return ending;
  return paysByLink(ending) ? 'card' : byChoice;
}

function inRotation<Entry>(entries: readonly Entry[], every: number, index: number): Entry | undefined {
  return index % every === 0 ? entries[(index / every) % entries.length] : undefined;
}

/** Numbers from 0 up to 1, by a linear congruential generator. */
export function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}

/**
 * A power cut makes a till forget which of its saves it never heard of. The next checkout saves the order again, but a table's
 * bill is made of what is stored.
 */
const isWithinPromise = ({ mishap }: RequestFault, ending: Ending, twist?: Twist) =>
  !(mishap.startsWith('power cut') && ending === 'table' && twist === 'late save');

export function writeScript(seed: number, orders: number): Guest[] {
  const random = seededRandom(seed);
  const below = (limit: number) => Math.floor(random() * limit);
  const oneOf = <Entry>(entries: readonly Entry[]) => entries[below(entries.length)] as Entry;
  const crashEvery = Math.min(ORDERS_PER_BACKEND_CRASH, orders);

  return Array.from({ length: orders }, (_, index): Guest => {
    const twist = inRotation(Object.keys(TWISTS) as Twist[], ORDERS_PER_TWIST, index);
    const ending = oneOf<Ending>(twist ? TWISTS[twist] : ENDINGS);
    const tender = tenderFor(ending, oneOf(['cash', 'card'] as const));
    const closing = closingCalls({ ending, tender });
    const opensTab = sitsAtTable(ending) ? 'open_pos_session_ticket' : 'open_pos_order_tab';
    const opening = [opensTab, 'claim_pos_tab_edit', 'save_pos_tab_draft', '/auth/v1/token'];

    const faults: RequestFault[] = [];
    if (index % crashEvery === crashEvery >> 1) faults.push({ at: oneOf(closing), mishap: 'backend crash' });
    // One fault may come on top of another, in the middle of its recovery.
    while (random() < REQUEST_FAULT_SHARE) {
      faults.push({ at: oneOf(oneOf([opening, closing, closing])), mishap: oneOf(MISHAPS) });
    }
    return {
      name: `Guest ${String(index + 1).padStart(5, '0')}`,
      dishes: [oneOf(DISHES), ...Array.from({ length: below(4) }, () => oneOf(DISHES))],
      ending,
      tender,
      tipMinor: tender === 'cash' ? oneOf([0, 0, below(500)]) : 0,
      cancelsOnFailure: random() < 0.3,
      faults: faults.filter((fault) => isWithinPromise(fault, ending, twist)),
      twist,
      printerMishap: inRotation(PRINTER_MISHAPS, ORDERS_PER_PRINTER_MISHAP, index),
      outageMs: 1_000 + below(9_000),
    };
  });
}
