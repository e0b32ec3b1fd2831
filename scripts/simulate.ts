// A long day under faults: `npm run simulate -- --seed 7 --orders 2000`. Without a seed it draws one.
import { randomInt } from 'node:crypto';
import { parseArgs } from 'node:util';
import { fail, run } from './lib/run.mjs';

const { seed, orders } = parseArgs({
  options: {
    seed: { type: 'string', default: String(randomInt(1_000_000)) },
    orders: { type: 'string', default: '1000' },
  },
}).values;
if (!/^\d+$/.test(seed) || !/^[1-9]\d*$/.test(orders)) fail('--seed and --orders take whole numbers.');

console.log(`Simulating ${orders} orders with seed ${seed}…`);
await run(['vitest', 'run', 'simulation/'], {
  env: { SIMULATION_SEED: seed, SIMULATION_ORDERS: orders },
}).catch(() => fail(`To run the same script again: npm run simulate -- --seed ${seed} --orders ${orders}`));
