import { createStore } from '@/lib/store';
import { createHandOff } from '@/session/data/handOff';
import { showScreen } from '@/session/data/navigation';
import type { Tab } from '../model/tab';

/** A table that the floor plan is to select and open. */
export interface TableOpenRequest {
  tableId: string;
  roomId: string;
}

/** A walk-in that the floor plan is to start or, with a tab, a quick tab to move to a table. */
export interface WalkInRequest {
  tab?: Tab;
}

/** A draft that the order screen is to open. */
interface DraftOpenRequest {
  tab: Tab;
}

export const tableToOpen = createHandOff<TableOpenRequest>();
export const walkInRequest = createHandOff<WalkInRequest>();
export const draftToOpen = createHandOff<DraftOpenRequest>();
/** The draft that staff last voided away from the order screen, which may still have it open. */
export const voidedDraftId = createStore<string | null>(null);

export function openTable(request: TableOpenRequest): void {
  tableToOpen.leave(request);
  showScreen('restaurant-floor');
}

export function startWalkIn(tab?: Tab): void {
  tableToOpen.clear();
  walkInRequest.leave({ tab });
  showScreen('restaurant-floor');
}

export function openDraft(tab: Tab): void {
  draftToOpen.leave({ tab });
  showScreen('restaurant');
}
