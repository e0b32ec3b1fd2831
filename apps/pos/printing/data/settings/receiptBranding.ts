import { readWithDeadline } from '@/backend/readWithDeadline';
import { createListeners } from '@/lib/listeners';
import { createKeyedFlights } from '@/lib/singleFlight';
import { inPrintTransaction, printDatabase } from '../database/printDatabase';
import { downloadArtwork, readArtworkSources } from './artworkSources';
import { readSharedSetting, receiptSettingsChanged, SHARED, writeReceiptSetting } from './receiptSettings';

/** The pictures of a location's receipts, as data URLs. */
export type ReceiptBranding = {
  logo: string | null;
  /** True for a logo chosen for receipts, false for the website's or none. */
  custom: boolean;
  resellerLogo?: string | null;
  /** The website's logo. */
  fallbackLogo?: string | null;
  /** Where the two pictures were downloaded from, and when. */
  fallbackUrl?: string | null;
  resellerUrl?: string | null;
  artworkUpdatedAt?: number;
};

/** A null logo stands for the website's. */
type LogoSetting = { logo: string | null };

const LOGO_KEY = 'logo';
const MAX_LOGO_LENGTH = 600_000;
const REFRESH_LIMIT_MS = 10_000;
const ARTWORK_FRESH_MS = 300_000;

const sharedByLocation = createKeyedFlights<void>();
const logoDownloads = createListeners();

/** Calls back when a refresh has stored a logo other than the one that the device had. */
export const onLogoDownloaded = logoDownloads.add;

async function cachedBranding(restaurantId: string): Promise<ReceiptBranding> {
  const sql = 'SELECT value FROM receipt_branding_cloud WHERE restaurant_id = ?';
  const row = await (await printDatabase()).first<{ value: string }>(sql, [restaurantId]);
  return row ? JSON.parse(row.value) : { logo: null, custom: false };
}

/** The dashboard's logo counts only until a logo has been chosen, or cleared, on a device. */
function chosenLogo(restaurantId: string, dashboardLogo: string | null): Promise<string | null> {
  return inPrintTransaction(async (transaction) => {
    const setting = await readSharedSetting<LogoSetting>(transaction, restaurantId, LOGO_KEY);
    // A picture that the shared setting may not hold is printed all the same.
    if (setting === undefined && dashboardLogo && isReceiptLogo(dashboardLogo)) {
      await writeReceiptSetting(transaction, restaurantId, SHARED, LOGO_KEY, { logo: dashboardLogo }, true);
    }
    return setting ? setting.logo : dashboardLogo;
  });
}

async function refreshBranding(restaurantId: string, signal: AbortSignal): Promise<void> {
  const { dashboardLogo, fallbackUrl, resellerUrl } = await readArtworkSources(restaurantId, signal);
  const chosen = await chosenLogo(restaurantId, dashboardLogo);
  const cached = await cachedBranding(restaurantId);
  const isFresh = Date.now() - (cached.artworkUpdatedAt ?? 0) < ARTWORK_FRESH_MS;
  const [fallbackLogo, resellerLogo] = await Promise.all([
    (isFresh && fallbackUrl === cached.fallbackUrl && cached.fallbackLogo) ||
      downloadArtwork(fallbackUrl, signal),
    (isFresh && resellerUrl === cached.resellerUrl && cached.resellerLogo) ||
      downloadArtwork(resellerUrl, signal),
  ]);
  const branding: ReceiptBranding = {
    logo: chosen || fallbackLogo,
    custom: Boolean(chosen),
    resellerLogo,
    fallbackLogo,
    fallbackUrl,
    resellerUrl,
    artworkUpdatedAt: isFresh ? cached.artworkUpdatedAt : Date.now(),
  };
  await (await printDatabase()).run('INSERT OR REPLACE INTO receipt_branding_cloud VALUES (?, ?)', [
    restaurantId,
    JSON.stringify(branding),
  ]);
  if (branding.logo !== cached.logo) logoDownloads.emit();
}

const embedded = (picture?: string | null) => (picture?.startsWith('data:') ? picture : null);

/** Without `refresh` it reads only the device, so printing never waits for a picture. */
export async function receiptBranding(restaurantId: string, refresh = false): Promise<ReceiptBranding> {
  if (refresh) {
    await sharedByLocation(restaurantId, () =>
      readWithDeadline((signal) => refreshBranding(restaurantId, signal), undefined, REFRESH_LIMIT_MS),
    );
  }
  const cached = await cachedBranding(restaurantId);
  const setting = await readSharedSetting<LogoSetting>(await printDatabase(), restaurantId, LOGO_KEY);
  return {
    ...cached,
    logo: embedded(setting ? (setting.logo ?? cached.fallbackLogo) : cached.logo),
    custom: setting ? Boolean(setting.logo) : cached.custom,
    resellerLogo: embedded(cached.resellerLogo),
  };
}

export async function receiptLogo(restaurantId: string): Promise<string | null> {
  return (await receiptBranding(restaurantId)).logo;
}

export function isReceiptLogo(logo: string): boolean {
  return logo.length <= MAX_LOGO_LENGTH && /^data:image\/(png|jpeg);base64,[A-Za-z0-9+/=]+$/.test(logo);
}

/** Chooses the location's receipt logo, or with null goes back to the website's. */
export async function saveReceiptLogo(restaurantId: string, logo: string | null): Promise<ReceiptBranding> {
  if (logo !== null && !isReceiptLogo(logo)) throw new Error('Choose a PNG or JPG logo smaller than 450 KB.');
  await inPrintTransaction((transaction) =>
    writeReceiptSetting(transaction, restaurantId, SHARED, LOGO_KEY, { logo }),
  );
  receiptSettingsChanged(restaurantId);
  return receiptBranding(restaurantId);
}
