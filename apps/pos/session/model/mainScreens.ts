/** Staff know "restaurant" as Order taking, "restaurant-floor" as Restaurant, and "kds" as Expedite. */
export type MainScreenId =
  'restaurant' | 'restaurant-floor' | 'reservations' | 'kds' | 'transactions' | 'settings';

export type FloorPlanMode = 'reservation' | 'restaurant';

/** The two screens that the floor plan serves, each in a mode of its own. */
export const FLOOR_MODES: Partial<Record<MainScreenId, FloorPlanMode>> = {
  reservations: 'reservation',
  'restaurant-floor': 'restaurant',
};

export const isFloorScreen = (screen: MainScreenId): boolean => screen in FLOOR_MODES;
