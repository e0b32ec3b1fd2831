import type { FloorPlan } from '@/floor/data/plan/floorPlan';
import type { Store } from '@/lib/store';
import type { Tab } from '@/tabs/model/tab';
import type { TableSession } from '../../model/tableSession';
import type { NamedTable } from '../seatingApi';

/** An operation that has taken over the floor: taps on tables go to it, and open no drawer. */
export type TableSelection =
  /** The request id outlives a failure, so that a retry cannot join twice. */
  | { kind: 'join'; tableIds: string[]; requestId: string }
  /** With a tab id, only that ticket moves. */
  | { kind: 'move'; sessionId: string; tabId?: string }
  | { kind: 'seat'; tab: Tab; guests: number };

export interface ServiceState {
  view: 'restaurant' | 'quickTabs';
  /** Empty for the drawer's empty body. */
  drawerTableId: string;
  drawerPhase: 'open' | 'closing' | 'away';
  /** Rises with each tap that opens a table, which brings back a drawer on its way out. */
  openRequest: number;
  slidesIn: boolean;
  /** Paying ends a session. The drawer goes on showing it until the checkout, and its confirmation, has closed. */
  payingSession: TableSession | null;
  selection: TableSelection | null;
  /** While set, staff are asked which table keeps the tickets. */
  separation: { sessionId: string; tables: NamedTable[] } | null;
  /** While `busy`: the table that has been chosen to keep the tickets. */
  separatingTableId: string | null;
  /** A join, separation, move or seating is being sent. They exclude each other. */
  busy: boolean;
  /** Guests are given a table that staff have chosen for them even if it is free for a short stay only. */
  walkIn: { tableId: string | null; isTableChosen: boolean } | null;
  /** By session: the call that this device has answered, hidden before the backend confirms it. */
  answeredCalls: Record<string, string | undefined>;
}

export const initialService: ServiceState = {
  view: 'restaurant',
  drawerTableId: '',
  drawerPhase: 'open',
  openRequest: 0,
  slidesIn: false,
  payingSession: null,
  selection: null,
  separation: null,
  separatingTableId: null,
  busy: false,
  walkIn: null,
  answeredCalls: {},
};

export interface ServiceSetting {
  plan: FloorPlan;
  registerId: string;
  staffId: string;
  sessions(): TableSession[];
  /** Reads the sessions and the bookings again, after a change made here. */
  refresh(): void;
}

export interface ServiceCore extends ServiceSetting {
  store: Store<ServiceState>;
  get(): ServiceState;
  set(patch: Partial<ServiceState>): void;
}
