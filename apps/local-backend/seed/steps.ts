import type { SeedContext } from './context';
import { seedDelivery } from './delivery';
import { seedFloor } from './floor';
import { seedMembership } from './membership';
import { seedMenu } from './menu/seedMenu';
import { seedPastTrade } from './pastTrade';
import { seedReservations } from './reservations/seedReservations';
import { seedStorefront } from './storefront';
import { seedTeam } from './team';

export const seedSteps = {
  // Run in this order. What a step returns is the restaurant's `seeded.<name>`.
  team: seedTeam,
  storefront: seedStorefront,
  menu: seedMenu,
  floor: seedFloor,
  delivery: seedDelivery,
  reservations: seedReservations,
  membership: seedMembership,
  pastTrade: seedPastTrade,
} satisfies Record<string, (context: SeedContext) => Promise<unknown>>;
