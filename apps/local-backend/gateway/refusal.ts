import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** A request that is turned down on purpose, with a sentence for whoever sent it. */
export class Refusal extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    message: string,
    readonly code = '',
    readonly details: string | null = null,
    readonly hint: string | null = null,
  ) {
    super(message);
  }
}

/** Why the backend will not start: one sentence, shown without a stack trace. */
export class StartRefusal extends Error {}

const NUMBER_OUT_OF_RANGE = '22003';

const STATUS_BY_SQL_STATE: [prefix: string, status: ContentfulStatusCode][] = [
  ['42501', 403],
  ['23503', 409],
  ['23505', 409],
  ['40', 409],
  ['P0', 400],
  ['22', 400],
  ['23', 400],
  ['42', 400],
  ['54', 400],
];

function statusOf(sqlState: string): ContentfulStatusCode {
  // A function chooses its own status by raising PT409 and the like.
  if (/^PT[45]\d\d$/.test(sqlState)) return Number(sqlState.slice(2)) as ContentfulStatusCode;
  return STATUS_BY_SQL_STATE.find(([prefix]) => sqlState.startsWith(prefix))?.[1] ?? 500;
}

/** What to answer for anything thrown. A fault of the backend's own is logged and not described. */
export function refusalOf(error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  if (error instanceof Error && 'severity' in error) {
    const { code = '', detail, hint } = error as { code?: string; detail?: string; hint?: string };
    const message = code === NUMBER_OUT_OF_RANGE ? 'This amount is too large.' : error.message;
    return new Refusal(statusOf(code), message, code, detail, hint);
  }
  console.error(error);
  return new Refusal(500, 'The request could not be completed.');
}
