import { showLastingNoticeAt } from '@/app/session/data/lastingNotices';

/** For what the kitchen's display shows by itself, and its paper does not. Each stays until staff have passed it on. */
export const tellKitchen = (restaurantId: string, message: string): void =>
  showLastingNoticeAt(restaurantId, { kind: 'info', title: 'Tell the kitchen', message, order: message });

/** The next party at the old table gets tickets of that name too. */
export const tellOfMovedPaper = (restaurantId: string, from: string, to: string): void =>
  tellKitchen(restaurantId, `Dishes for ${to} are on paper tickets that still say ${from}.`);
