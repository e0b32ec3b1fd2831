import { randomBase36 } from '@/lib/randomText';

const run = randomBase36();
let lastNumber = 0;

/** Numbers a request, so that the backend can refuse it when it arrives after a newer one. A backend may ignore it. */
export function writeNumber(): { 'x-pos-write': string } {
  lastNumber += 1;
  return { 'x-pos-write': `${run}:${lastNumber}` };
}
