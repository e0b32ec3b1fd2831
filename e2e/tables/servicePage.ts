import { openFloor } from '@e2e/floor/floorPage';
import type { Till } from '@e2e/support/till';
import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { expect } from '@playwright/test';

/** Opens "Restaurant" and gives the controls of table service in its first room. */
export async function openService(till: Till, restaurant: TestRestaurant) {
  const { page } = till;
  const floor = await openFloor(till, restaurant);
  const { button } = floor;
  const ticket = (title: string) => page.getByRole('group', { name: title, exact: true });
  const expectText = (text: string) =>
    expect(page.getByText(text, { exact: true }).filter({ visible: true }).first()).toBeVisible();
  const expectDrawer = (name: string) =>
    expect(page.getByRole('heading', { name, exact: true })).toBeVisible();

  async function tapTables(...names: string[]) {
    for (const name of names) {
      const table = restaurant.seeded.floor.rooms[0]!.tables.find((each) => each.name === name)!;
      await floor.tap([table.x, table.y]);
    }
  }

  return {
    button,
    ticket,
    expectText,
    expectDrawer,
    tapTables,
    payButton: page.getByRole('button', { name: /^Pay\s*£/ }),
    /** The header of a ticket's card, which names its status and how many items it has. */
    ticketHeader: (title: string) => ticket(title).getByRole('button').first(),
    async chooseAction(...rows: string[]) {
      for (const name of ['Actions', ...rows]) await button(name).tap();
    },
  };
}
