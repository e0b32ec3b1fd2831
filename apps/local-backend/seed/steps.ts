import type { SeedContext } from './context';

export const seedSteps = {
  // Run in this order. What a step returns is the restaurant's `seeded.<name>`.
} satisfies Record<string, (context: SeedContext) => Promise<unknown>>;
