import { expect, it, onTestFinished } from 'vitest';
import type { Restaurant } from '../model/account';
import { createHandOff } from './handOff';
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
