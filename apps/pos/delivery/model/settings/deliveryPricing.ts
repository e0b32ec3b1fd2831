/*
 * Validates a delivery pricing and works out the fee of a drive from it. A candidate is first
 * completed from the defaults and then checked as a whole, so the fee calculation can rely on
 * finite rates and a step above zero. calculateAdHocDeliveryFee repeats that validation on each
 * call, then converts metres to miles and applies one of two fee models. Money is in minor units
 * and distance in miles throughout; distance_unit is checked but does not affect the fee.
 */
import { object } from '@/lib/looseValues';

const PRICING_MODES = ['zones', 'ad_hoc', 'zones_with_ad_hoc'] as const;
const FEE_MODELS = ['time_and_distance', 'base_and_distance'] as const;
const DISTANCE_UNITS = ['mi', 'km'] as const;

export type PricingMode = (typeof PRICING_MODES)[number];
export type FeeModel = (typeof FEE_MODELS)[number];
export type DistanceUnit = (typeof DISTANCE_UNITS)[number];

/** Distances are stored in miles, whatever unit they are shown in. */
export interface DeliveryPricing {
  distance_unit: DistanceUnit;
  pricing_mode: PricingMode;
  hourly_rate_minor: number;
  /** May carry a fraction of a minor unit. */
  per_mile_rate_minor: number;
  fee_model: FeeModel;
  base_fee_minor: number;
  included_miles: number;
  distance_increment_miles: number;
  increment_fee_minor: number;
}

/**
 * Valid as it stands because the mode is 'zones': the same zero rates would be refused in either
 * of the other modes.
 */
export const defaultDeliveryPricing: DeliveryPricing = {
  distance_unit: 'mi',
  pricing_mode: 'zones',
  hourly_rate_minor: 0,
  per_mile_rate_minor: 0,
  fee_model: 'time_and_distance',
  base_fee_minor: 0,
  included_miles: 1,
  distance_increment_miles: 0.5,
  increment_fee_minor: 0,
};

/**
 * With these rates the first mile costs 500 and each further half mile, begun or complete, adds
 * 75.
 */
export const suggestedDeliveryRates = {
  fee_model: 'base_and_distance',
  base_fee_minor: 500,
  included_miles: 1,
  distance_increment_miles: 0.5,
  increment_fee_minor: 75,
} satisfies Partial<DeliveryPricing>;

export const METRES_PER_MILE = 1609.344;
/**
 * At a hundred minor units to the major one, this is the 100,000 named in the message below.
 */
const MAX_RATE_MINOR = 10_000_000;
const MAX_MILES = 1000;
const MAX_FEE_MINOR = 100_000_000;
/** Keeps a journey that ends on a step's boundary from being charged the next step. */
const STEP_TOLERANCE = 1e-9;

/**
 * Number.isFinite does not convert its argument, so the text '1' fails here as NaN does. Passing
 * Infinity as the limit lifts the upper bound, yet the value itself must still be finite.
 */
const isUpTo = (most: number, value: number) => Number.isFinite(value) && value >= 0 && value <= most;
const isPrice = (value: number) => Number.isSafeInteger(value) && isUpTo(MAX_RATE_MINOR, value);

/**
 * Returns the first problem found, or null. The range checks come before the mode is looked at, so
 * rates that the chosen mode or model does not use must be valid too.
 */
function pricingProblem(pricing: DeliveryPricing): string | null {
  const { hourly_rate_minor, per_mile_rate_minor, base_fee_minor, increment_fee_minor } = pricing;
  if (!FEE_MODELS.includes(pricing.fee_model)) return 'Choose a delivery fee calculation.';
  if (!DISTANCE_UNITS.includes(pricing.distance_unit)) return 'Choose kilometres or miles.';
  if (!isUpTo(MAX_RATE_MINOR, per_mile_rate_minor)) return 'Enter a valid distance rate.';
  if (![hourly_rate_minor, base_fee_minor, increment_fee_minor].every(isPrice)) {
    return 'Enter valid delivery rates between 0 and 100,000.';
  }
  if (!isUpTo(MAX_MILES, pricing.included_miles) || !isUpTo(MAX_MILES, pricing.distance_increment_miles)) {
    return 'Enter valid distances between 0 and 1,000 miles.';
  }
  // Checked for both fee models, since the increment is a divisor as soon as the stepped model is
  // chosen.
  if (pricing.distance_increment_miles === 0) return 'Distance increments must be above zero.';
  // Beyond this point a zero fee is the concern: the chosen model needs at least one rate above
  // zero, which 'zones' does not.
  if (pricing.pricing_mode === 'zones') return null;
  if (pricing.fee_model === 'time_and_distance') {
    return hourly_rate_minor || per_mile_rate_minor
      ? null
      : 'Enter an hourly rate or a per-mile rate above zero.';
  }
  return base_fee_minor || increment_fee_minor ? null : 'Enter a base fee or an increment fee above zero.';
}

/** Completes a pricing with the defaults and drops what is no part of one, or fails with a sentence for the owner. */
export function validateDeliveryPricing(candidate: unknown): DeliveryPricing {
  const given = object(candidate);
  // Tested on the given data before the defaults are merged in, or a missing mode would silently
  // become 'zones'.
  if (!PRICING_MODES.some((mode) => mode === given.pricing_mode)) {
    throw new Error('Choose a delivery pricing method.');
  }
  const known = Object.entries(given).filter(([field]) => Object.hasOwn(defaultDeliveryPricing, field));
  const pricing = { ...defaultDeliveryPricing, ...Object.fromEntries(known) };
  const problem = pricingProblem(pricing);
  if (problem) throw new Error(problem);
  return pricing;
}

function journeyFee(pricing: DeliveryPricing, miles: number, seconds: number): number {
  if (pricing.fee_model === 'time_and_distance') {
    // Rounded once, on the sum. At 1200 an hour and 100 a mile, 600 seconds and 2000 metres give
    // 200 + 124.27, so 324.
    return Math.round((pricing.hourly_rate_minor * seconds) / 3600 + pricing.per_mile_rate_minor * miles);
  }
  // Negative within the included miles, which the maximum below turns into no steps. For 2 miles
  // with 1 included and steps of 0.5 this is just under 2, and rounding up gives exactly 2 steps.
  const steps = (miles - pricing.included_miles) / pricing.distance_increment_miles - STEP_TOLERANCE;
  return pricing.base_fee_minor + Math.ceil(Math.max(0, steps)) * pricing.increment_fee_minor;
}

/** The fee of a one-way drive, in minor units. */
export function calculateAdHocDeliveryFee(candidate: unknown, metres: number, seconds: number): number {
  const pricing = validateDeliveryPricing(candidate);
  if (!isUpTo(Infinity, metres) || !isUpTo(Infinity, seconds)) {
    throw new Error('A valid driving route is required.');
  }
  const fee = journeyFee(pricing, metres / METRES_PER_MILE, seconds);
  // Huge but finite distances pass the route check, so the result needs a limit of its own.
  if (!Number.isSafeInteger(fee) || fee > MAX_FEE_MINOR) {
    throw new Error('This delivery journey is too long to quote.');
  }
  return fee;
}
