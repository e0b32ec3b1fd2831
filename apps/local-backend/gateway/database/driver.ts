export type Row = Record<string, unknown>;

export interface Connection {
  query<Result = Row>(text: string, params?: unknown[]): Promise<Result[]>;
  /** Runs several statements, without parameters. */
  script(text: string): Promise<void>;
}

/** What the embedded database and a server have in common. */
export interface Driver extends Connection {
  transaction<Result>(work: (connection: Connection) => Promise<Result>): Promise<Result>;
  listen(channel: string, onNotice: () => void): Promise<void>;
  close(): Promise<void>;
}

const BIGINT = 20;
const DATE = 1082;
const TIMESTAMP = 1114;
const TIMESTAMPTZ = 1184;
const NUMERIC = 1700;

/** Columns read as they would in JSON built by SQL: the app compares timestamps from both as text. */
export const columnParsers: Record<number, (text: string) => unknown> = {
  [BIGINT]: Number,
  [NUMERIC]: Number,
  [DATE]: (text) => text,
  [TIMESTAMP]: (text) => text.replace(' ', 'T'),
  [TIMESTAMPTZ]: (text) => text.replace(' ', 'T').replace(/\+00$/, '+00:00'),
};
