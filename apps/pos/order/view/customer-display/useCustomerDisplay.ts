import { useEffect } from 'react';
import { feedCustomerDisplay } from '../../data/customerDisplayFeed';

/** Runs for the app's whole life: without a location the second screen is kept blank. */
export function useCustomerDisplay(restaurantId: string | null): void {
  useEffect(() => feedCustomerDisplay(restaurantId), [restaurantId]);
}
