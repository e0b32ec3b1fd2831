type Part = 'outbox' | 'dismissed-sync-error' | 'service' | 'window';

export const storageKey = (restaurantId: string, part: Part): string =>
  `reservation-service:v1:${restaurantId}:${part}`;
