import { expect, it, onTestFinished } from 'vitest';
import type { Restaurant } from '../model/account';
import type { StaffMember } from '../model/register';
import { createHandOff } from './handOff';
import { forgetTableAtLock, tableToOpen } from './handOffs';
import { patchSession } from './sessionStore';

it('keeps a location’s request while the device works at another, whatever is left and cleared there', () => {
  const workAt = (id: string | null) =>
    patchSession({ selectedRestaurant: id ? ({ id } as Restaurant) : null });
  onTestFinished(() => workAt(null));
  const form = createHandOff<{ guest: string }>();
  let shown = form.get();
  onTestFinished(
    form.subscribe(() => {
      shown = form.get();
    }),
  );
  workAt('harbour');
  form.leave({ guest: 'Ida' });
  workAt('hill');
  expect(shown).toBeNull();
  form.leave({ guest: 'Max' });
  form.clear();
  workAt('harbour');
  expect(shown).toMatchObject({ guest: 'Ida' });
});

it('a waiter finds no table open that another has served, but the one whose call was tapped at the PIN pad', () => {
  onTestFinished(forgetTableAtLock());
  const unlockAs = (id: string) => patchSession({ activeStaff: { id } as StaffMember });
  patchSession({ selectedRestaurant: { id: 'harbour' } as Restaurant });
  unlockAs('maya');
  tableToOpen.leave({ tableId: 'T5', roomId: 'terrace' });
  patchSession({ activeStaff: null });
  expect(tableToOpen.get()).toBeNull();
  tableToOpen.leave({ tableId: 'T7', roomId: 'terrace' });
  unlockAs('tom');
  expect(tableToOpen.get()).toMatchObject({ tableId: 'T7' });
});
