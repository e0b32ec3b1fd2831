import type { ReactElement } from 'react';
import { KdsScreen } from '@/kitchen/view/KdsScreen';
import { RestaurantScreen } from '@/order/view/RestaurantScreen';
import { customerDrawerOf } from '@/reservations/view/guest/CustomerDetailsDrawer';
import type { MainScreenId } from '@/session/model/mainScreens';
import { SettingsScreen } from '@/settings/view/SettingsScreen';
import { TransactionsScreen } from '@/transactions/view/TransactionsScreen';
import { withSkia } from '@/ui/screens/withSkia';

const FloorPlanScreen = withSkia(async () => (await import('@/tables/view/FloorPlanScreen')).FloorPlanScreen);

/**
 * What each entry of the navigation shows. The elements are made once, so switching redraws no screen.
 * "reservations" and "restaurant-floor" share one layer: given the same component, it keeps its state between them.
 */
export const MAIN_SCREENS: Record<MainScreenId, ReactElement> = {
  restaurant: <RestaurantScreen />,
  kds: <KdsScreen />,
  'restaurant-floor': <FloorPlanScreen mode="restaurant" />,
  reservations: <FloorPlanScreen mode="reservation" />,
  settings: <SettingsScreen />,
  // Not by name, which would load the guest's profile with the shell.
  transactions: <TransactionsScreen customerDrawerOf={(id) => customerDrawerOf(id)} />,
};
