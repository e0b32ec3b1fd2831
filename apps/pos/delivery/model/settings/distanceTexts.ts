import type { DistanceUnit } from './deliveryPricing';

/** The fields whose shown value depends on the unit: two distances, and a price per distance. */
export type DistanceField = 'per_mile_rate_minor' | 'included_miles' | 'distance_increment_miles';

const KM_PER_MILE = 1.609344;
const MILES_PER_KM = 0.621371192237334;

/** Rounded, without trailing zeros and never with an exponent. */
export function shortestDecimal(value: number, places = 12): string {
  return value.toFixed(places).replace(/\.?0+$/, '');
}

/** The number typed with a point or a comma, or null for any other text. */
export function typedDecimal(text: string): number | null {
  const decimal = text.trim().replace(',', '.');
  return /^\d+(\.\d*)?$/.test(decimal) ? Number(decimal) : null;
}

/** A stored value (miles, or a price per mile) as it is shown in the unit. */
export function displayDeliveryDistanceValue(field: DistanceField, text: string, unit: DistanceUnit): string {
  if (text === '' || !Number.isFinite(Number(text))) return text;
  const [kmFactor, places] = field === 'per_mile_rate_minor' ? [MILES_PER_KM, 9] : [KM_PER_MILE, 1];
  return shortestDecimal(Number(text) * (unit === 'mi' ? 1 : kmFactor), places);
}

/** A value typed in the unit as it is stored. A text that is no number stays, for the save to refuse. */
export function canonicalDeliveryDistanceValue(
  field: DistanceField,
  text: string,
  unit: DistanceUnit,
): string {
  const typed = typedDecimal(text);
  if (typed === null) return text.replace(',', '.');
  const kmFactor = field === 'per_mile_rate_minor' ? KM_PER_MILE : MILES_PER_KM;
  return shortestDecimal(typed * (unit === 'mi' ? 1 : kmFactor));
}
