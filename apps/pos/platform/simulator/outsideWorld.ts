import { isRecord } from '@/lib/json';
import { buildSettings } from '../buildSettings';

/** The location that this tablet is signed in to, if any. */
export const selectedRestaurantId = () => localStorage.getItem('korvel-pos-selected-restaurant');

/**
 * Runs one of the local backend's controls for this tablet's restaurant. It is the world outside that acts, so it
 * works while the tablet's network is cut.
 */
export async function control<Answer = unknown>(name: string, input: object = {}): Promise<Answer> {
  const response = await fetch(new URL(`/control/${name}`, buildSettings().backendUrl), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ restaurantId: selectedRestaurantId() ?? undefined, ...input }),
  });
  const answer: unknown = await response.json().catch(() => null);
  if (response.ok) return answer as Answer;
  throw new Error(isRecord(answer) ? String(answer.error) : 'The local backend did not answer.');
}
