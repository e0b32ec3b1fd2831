import { openFloor, SEEDED_CAMERA } from '@e2e/floor/floorPage';
import { longPress } from '@e2e/support/fingers';
import type { Till } from '@e2e/support/till';
import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { expect } from '@playwright/test';

/** Opens "Reservations" on its layout view, with the day's bookings loaded. */
export async function openWorkspace(till: Till, restaurant: TestRestaurant) {
  const { page } = till;
  const floor = await openFloor(till, restaurant, 'Reservations');
  const button = (name: string) => floor.button(name).last();
  const timeline = page.getByRole('group', { name: 'Reservation timeline' });
  const slot = (time: string) => timeline.getByRole('button', { name: new RegExp(`^${time}, `) }).first();
  const text = (words: string) => page.getByText(words, { exact: true }).filter({ visible: true }).last();
  const table = (name: string) =>
    restaurant.seeded.floor.rooms[0]!.tables.find((each) => each.name === name)!;
  await expect(slot('13:00')).toHaveAccessibleName(/^13:00, [1-9]/);

  async function press(...names: string[]) {
    for (const name of names) await button(name).tap();
  }

  return {
    button,
    press,
    text,
    timeline,
    slot,
    clock: page.getByLabel('Selected reservation time').first(),
    row: (guest: string) => timeline.getByRole('button', { name: new RegExp(`^${guest}, `) }).first(),
    tapTable: (name: string) => floor.tap([table(name).x, table(name).y]),
    /** Two fingers, one of them on the table, that lift too soon to zoom. */
    pinchOn: (name: string) => floor.pinch([table(name).x + 50 / SEEDED_CAMERA.zoom, table(name).y], 1),
    /** Whether the blue disc with a party's initials shows on the table's corner. */
    showsInitials(name: string) {
      const { x, y, width } = table(name);
      return floor.showsBlue([x, y - width], [x + width, y + 10]);
    },
    async chooseLayoutAction(name: string) {
      await longPress(page.getByRole('tab', { name: 'Layout' }), button(name));
      await press(name);
    },
    /** The form's guest step, for a known customer. */
    async lookUp(phone: string) {
      await page.getByLabel('Customer phone number including country code').fill(phone);
      await press('Look up customer');
      // The panel grows to hold the details, and its buttons move until it has.
      const save = page.getByRole('button', { name: /^(Save reservation|Add to waitlist)$/ });
      await expect(save).toBeInViewport({ ratio: 0.99 });
    },
    /** The guest's booking at that time today, or a pattern of it, as the backend has it. */
    async stored(guest: string, time: string) {
      const [booking] = await restaurant.sql(
        `select * from restaurant_reservations
         where restaurant_id = $1 and date = private.today($1) and guest_name = $2 and time::text ~ $3`,
        [restaurant.restaurantId, guest, time],
      );
      return booking;
    },
  };
}
