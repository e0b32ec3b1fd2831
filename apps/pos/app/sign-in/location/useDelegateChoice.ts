/*
 * Holds the opened reseller, the picked row and the query, and derives the step, the list and the
 * chosen id from them on each render. `next` either opens a location or moves on to a reseller's
 * locations, and `back` returns.
 */
import { useState } from 'react';
import { Keyboard } from 'react-native';
import { selectRestaurant } from '@/session/data/signIn';
import type { Restaurant } from '@/session/model/account';
import { delegateChoices, resellerChoices, resellerIdOf } from '@/session/model/locationChoices';
import { useAuth } from '@/session/view/useAuth';
import { showFailure } from '@/ui/notices/showNotices';
import { useBusyAction } from '@/ui/useBusyAction';

/** A superadmin picks a reseller and then one of its locations; a reseller starts at its own locations. */
export function useDelegateChoice() {
  const restaurants = useAuth((state) => state.restaurants);
  const isSuperadmin = useAuth((state) => state.admin?.role === 'superadmin');
  const [resellerId, setResellerId] = useState<string | null>(null);
  const [pickedId, setPickedId] = useState<string | null>(null);
  const [query, setQuery] = useState('');
  const { busy, run } = useBusyAction();

  const isResellerStep = isSuperadmin && resellerId === null;
  const locations = isSuperadmin
    ? restaurants.filter((each) => resellerIdOf(each) === resellerId)
    : restaurants;
  const choices = isResellerStep ? resellerChoices(restaurants) : delegateChoices(locations);
  // A picked id that isn't in the current list gives way to the first choice, so it is undefined
  // only when the list is empty.
  const chosenId = (choices.find(({ id }) => id === pickedId) ?? choices[0])?.id;

  function open(location: Restaurant) {
    Keyboard.dismiss();
    void run(
      () => selectRestaurant(location),
      (error) => showFailure('Could not open location', error),
    );
  }

  function next() {
    // Locations are tried first. On the reseller step these are the ones whose `resellerIdOf` is
    // null, so such a location opens at once, while a reseller's id leads to the second step.
    const location = locations.find(({ id }) => id === chosenId);
    if (location) open(location);
    else if (isResellerStep && chosenId) {
      setResellerId(chosenId);
      setPickedId(null);
    }
  }

  function back() {
    setQuery('');
    // Still this render's value, so the reseller being left comes back as the picked row.
    setPickedId(resellerId);
    setResellerId(null);
  }

  function search(text: string) {
    setQuery(text);
    // Once the search is cleared, the list starts again from its first choice.
    setPickedId(null);
  }

  return {
    restaurants,
    isResellerStep,
    choices,
    chosenId,
    query,
    busy,
    pick: setPickedId,
    search,
    open,
    next,
    back: resellerId === null ? null : back,
  };
}
