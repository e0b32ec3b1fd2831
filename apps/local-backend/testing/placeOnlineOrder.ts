import type { OnlineOrderInput, PlacedOnlineOrder } from '../control/onlineOrders';
import type { TestRestaurant } from './createRestaurant';

/** Unless told otherwise, Priya Shah's paid pickup of two Calamari and one Marinated olives. Needs the menu. */
export const placeOnlineOrder = (restaurant: TestRestaurant, order: OnlineOrderInput = {}) =>
  restaurant.control<PlacedOnlineOrder>('place-online-order', order);
