import { getSupabaseClient } from '@/backend/client';
import { answerOf } from '@/backend/rpc';
import { object, text } from '@/lib/looseValues';

/** Empty when the restaurant has none. */
export async function loadCountryCode(restaurantId: string): Promise<string> {
  const query = getSupabaseClient()
    .from('restaurants')
    .select('country_code')
    .eq('id', restaurantId)
    .maybeSingle();
  return text(object(await answerOf(query)).country_code);
}
