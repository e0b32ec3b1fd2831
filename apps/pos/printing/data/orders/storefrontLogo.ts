import { getSupabaseClient } from '@/backend/client';
import { answerOf, firstRow, publicObjectUrl } from '@/backend/rpc';
import { object, text } from '@/lib/looseValues';

/** The public address of the logo on the location's website, or null when it has none. */
export async function storefrontLogoUrl(restaurantId: string, signal: AbortSignal): Promise<string | null> {
  const sites = getSupabaseClient().from('restaurant_storefronts').select('logo_path');
  const rows = await answerOf(sites.eq('restaurant_id', restaurantId).limit(1), signal);
  const path = text(object(firstRow(rows)).logo_path);
  return path ? publicObjectUrl('website-assets', path) : null;
}
