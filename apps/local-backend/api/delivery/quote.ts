import type { Coordinates } from '@/delivery/model/addressLookup';
import {
  calculateAdHocDeliveryFee,
  type DeliveryPricing,
  METRES_PER_MILE,
} from '@/delivery/model/settings/deliveryPricing';

export interface DeliveryArea {
  origin: Coordinates | null;
  pricing: DeliveryPricing | null;
  zones: { name: string; radius_miles: number; fee_minor: number }[];
}

const METRES_PER_DEGREE = 111_195;
/** There is no road map here: a drive is this much longer than the straight line, at a town's pace. */
const DETOUR = 1.3;
const METRES_PER_SECOND = 5.4;
const MAX_JOURNEY_MILES = 10;

/** Treats the earth as flat, which it is across a town. */
export function straightLineMetres(from: Coordinates, to: Coordinates): number {
  const east = (to.longitude - from.longitude) * Math.cos((from.latitude * Math.PI) / 180);
  return Math.hypot(east, to.latitude - from.latitude) * METRES_PER_DEGREE;
}

/** The zone that prices a drive, with its fee in major units; null when the address is out of area. */
export function quoteZone({ pricing, zones }: DeliveryArea, from: Coordinates, to: Coordinates) {
  const metres = straightLineMetres(from, to) * DETOUR;
  const miles = metres / METRES_PER_MILE;
  const mode = pricing?.pricing_mode ?? 'zones';

  const zone = mode === 'ad_hoc' ? undefined : zones.find(({ radius_miles }) => miles <= radius_miles);
  if (zone) return { name: zone.name, deliveryFee: zone.fee_minor / 100 };
  if (mode === 'zones' || miles > MAX_JOURNEY_MILES) return null;
  const feeMinor = calculateAdHocDeliveryFee(pricing, metres, metres / METRES_PER_SECOND);
  return { name: 'Ad-hoc delivery', deliveryFee: feeMinor / 100 };
}
