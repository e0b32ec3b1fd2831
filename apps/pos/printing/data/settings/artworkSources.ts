import { getSupabaseClient } from '@/backend/client';
import { answerOf, callRpc, publicObjectUrl } from '@/backend/rpc';
import { toBase64 } from '@/lib/base64';
import { object, text } from '@/lib/looseValues';
import { deviceFetch } from '@/platform/network';
import { storefrontLogoUrl } from '../orders/storefrontLogo';

const MAX_ARTWORK_BYTES = 2_000_000;

/** The logo chosen in the dashboard, as a data URL, and where the website's logo and the partner's artwork are. */
export async function readArtworkSources(restaurantId: string, signal: AbortSignal) {
  const chosen = getSupabaseClient().from('restaurant_print_settings').select('receipt_logo');
  const [settings, fallbackUrl, resellerPath] = await Promise.all([
    answerOf(chosen.eq('restaurant_id', restaurantId).maybeSingle(), signal),
    storefrontLogoUrl(restaurantId, signal),
    callRpc('get_pos_reseller_logo', { p_restaurant_id: restaurantId }, signal).then(text),
  ]).catch(() => {
    throw new Error('Receipt logo could not sync. Check your connection.');
  });
  return {
    dashboardLogo: text(object(settings).receipt_logo) || null,
    fallbackUrl,
    resellerUrl: resellerPath ? publicObjectUrl('partner-assets', resellerPath) : null,
  };
}

/** The picture as a data URL, which prints without the network. */
export async function downloadArtwork(url: string | null, signal: AbortSignal): Promise<string | null> {
  if (!url || url.startsWith('data:')) return url;
  const response = await deviceFetch(url, { signal });
  if (!response.ok) throw new Error('Receipt artwork could not sync.');
  const body = await response.arrayBuffer().catch(() => null);
  // When the body breaks off, Android reports no error but hands over what came.
  if (!body || body.byteLength < Number(response.headers.get('content-length'))) {
    throw new Error('Receipt artwork could not be read.');
  }
  if (body.byteLength > MAX_ARTWORK_BYTES) throw new Error('Receipt artwork is too large.');
  const type = /^image\/(?:png|jpeg|webp|gif|svg\+xml)(?=;|$)/.exec(
    response.headers.get('content-type') ?? '',
  );
  if (!type) throw new Error('Receipt artwork has an unsupported format.');
  return `data:${type[0]};base64,${toBase64(new Uint8Array(body))}`;
}
