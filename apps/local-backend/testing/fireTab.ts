/*
 * Schedules a tab's ticket to fire through one database function, with defaults for everything but
 * the tab: no rush, no test and no printing.
 */
import type { TestRestaurant } from './createRestaurant';
import type { TestRegister } from './openRegister';

interface Fire {
  /**
   * Added to the restaurant's own clock, so an advanced clock shifts it too. Both 0 and nothing
   * send null.
   */
  inMs?: number;
  rush?: boolean;
  isTest?: boolean;
  /** The device that is to print the snapshot, if there is one. */
  deviceKey?: string;
  snapshot?: object;
}

export async function fireTab(
  { rpc, advanceClock }: TestRestaurant,
  { staffId }: TestRegister,
  tabId: string,
  { inMs, rush = false, isTest = false, deviceKey = 'elsewhere', snapshot }: Fire = {},
): Promise<void> {
  await rpc('schedule_pos_ticket_fire', {
    p_tab_id: tabId,
    p_staff_id: staffId,
    p_is_test: isTest,
    p_course: null,
    p_rush: rush,
    p_print: Boolean(snapshot),
    p_fire_at: inMs ? new Date(Date.parse((await advanceClock(0)).now) + inMs).toISOString() : null,
    p_device_key: deviceKey,
    p_print_snapshot: snapshot ?? null,
  });
}
