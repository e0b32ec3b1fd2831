import { expect, it, onTestFinished } from 'vitest';
import type { Restaurant } from '../model/account';
import { createHandOff } from './handOff';
import { patchSession } from './sessionStore';

it('offers a request at its own location only', () => {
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
  workAt('harbour');
  expect(shown).toMatchObject({ guest: 'Ida' });
});
