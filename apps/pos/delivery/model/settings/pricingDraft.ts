/*
 * Holds a pricing as editable texts and converts between those texts and the stored numbers. Each
 * distance field is kept twice: in rates as the miles that are saved, and in distances as the text
 * shown in the chosen unit. Typing updates both, while a change of unit rebuilds the shown text
 * from rates alone. Drafts are never changed in place; each edit returns a new one. Nothing is
 * checked while typing, only when the draft is read for saving or for an example fee.
 */
import {
  calculateAdHocDeliveryFee,
  type DeliveryPricing,
  type DistanceUnit,
  defaultDeliveryPricing,
  type FeeModel,
  METRES_PER_MILE,
  type PricingMode,
  suggestedDeliveryRates,
  validateDeliveryPricing,
} from './deliveryPricing';
import {
  canonicalDeliveryDistanceValue,
  type DistanceField,
  displayDeliveryDistanceValue,
  shortestDecimal,
  typedDecimal,
} from './distanceTexts';

export type RateField = DistanceField | 'hourly_rate_minor' | 'base_fee_minor' | 'increment_fee_minor';

/** A pricing as texts, so that half-typed numbers survive between keystrokes. */
export interface DeliveryPricingDraft {
  mode: PricingMode;
  unit: DistanceUnit;
  model: FeeModel;
  /** What is saved: major units and miles. */
  rates: Record<RateField, string>;
  /** What the distance inputs show, in the chosen unit. */
  distances: Record<DistanceField, string>;
}

/**
 * Two decimals suit rates held in whole minor units: 1200 becomes "12.00".
 */
const priceText = (minor: number) => (minor / 100).toFixed(2);

/** The shown distances are made afresh from the miles, so switching back and forth never drifts. */
export function inUnit(draft: Omit<DeliveryPricingDraft, 'unit' | 'distances'>, unit: DistanceUnit) {
  const shown = (field: DistanceField) => displayDeliveryDistanceValue(field, draft.rates[field], unit);
  const distances = {
    per_mile_rate_minor: shown('per_mile_rate_minor'),
    included_miles: shown('included_miles'),
    distance_increment_miles: shown('distance_increment_miles'),
  };
  return { ...draft, unit, distances };
}

export function deliveryPricingDraft(saved?: Partial<DeliveryPricing> | null): DeliveryPricingDraft {
  const pricing = { ...defaultDeliveryPricing, ...saved };
  // The per-mile rate may hold a fraction of a minor unit, so it avoids priceText: 33.3 becomes
  // "0.333", where two decimals would lose the last digit.
  const rates = {
    hourly_rate_minor: priceText(pricing.hourly_rate_minor),
    per_mile_rate_minor: shortestDecimal(pricing.per_mile_rate_minor / 100),
    base_fee_minor: priceText(pricing.base_fee_minor),
    increment_fee_minor: priceText(pricing.increment_fee_minor),
    included_miles: shortestDecimal(pricing.included_miles),
    distance_increment_miles: shortestDecimal(pricing.distance_increment_miles),
  };
  return inUnit({ mode: pricing.pricing_mode, model: pricing.fee_model, rates }, pricing.distance_unit);
}

/** Reads all six texts, also those of the model that is not chosen. */
export function readDeliveryPricingDraft({
  mode,
  unit,
  model,
  rates,
}: DeliveryPricingDraft): DeliveryPricing {
  function read(field: RateField): number {
    const value = typedDecimal(rates[field]);
    if (value === null) throw new Error('Enter valid delivery prices and distances.');
    return value;
  }
  // Through a decimal text, or 0.333 would become 33.300000000000004.
  const minor = (field: RateField) => Number((read(field) * 100).toFixed(10));
  // The three other prices are rounded, since validation accepts only whole minor units for them;
  // the per-mile rate keeps its fraction. Validation then applies the limits, so this can also
  // fail with one of its messages.
  return validateDeliveryPricing({
    pricing_mode: mode,
    distance_unit: unit,
    fee_model: model,
    hourly_rate_minor: Math.round(minor('hourly_rate_minor')),
    per_mile_rate_minor: minor('per_mile_rate_minor'),
    base_fee_minor: Math.round(minor('base_fee_minor')),
    increment_fee_minor: Math.round(minor('increment_fee_minor')),
    included_miles: read('included_miles'),
    distance_increment_miles: read('distance_increment_miles'),
  });
}

/**
 * inUnit fills distances with exactly the three distance fields, so presence there decides. This
 * also narrows the type for the callers below.
 */
const isDistanceField = (draft: DeliveryPricingDraft, field: RateField): field is DistanceField =>
  field in draft.distances;

export const shownRate = (draft: DeliveryPricingDraft, field: RateField): string =>
  isDistanceField(draft, field) ? draft.distances[field] : draft.rates[field];

export function withTypedRate(
  draft: DeliveryPricingDraft,
  field: RateField,
  text: string,
): DeliveryPricingDraft {
  // An hourly rate or a fee does not depend on the unit, so its one text is stored just as typed.
  if (!isDistanceField(draft, field)) return { ...draft, rates: { ...draft.rates, [field]: text } };
  // The shown text stays as typed, or "5," would lose its comma before the next digit. Only rates
  // gets the converted value: "5" in kilometres is stored as "3.106855961187".
  return {
    ...draft,
    rates: { ...draft.rates, [field]: canonicalDeliveryDistanceValue(field, text, draft.unit) },
    distances: { ...draft.distances, [field]: text },
  };
}

/**
 * Keeps the draft's mode and unit, and replaces the model and the rates that belong to it.
 */
export function withSuggestedRates(draft: DeliveryPricingDraft): DeliveryPricingDraft {
  const { model, rates } = deliveryPricingDraft(suggestedDeliveryRates);
  // The suggestion has neither of these two, so its draft holds them as zero from the defaults.
  // Carrying over the current texts keeps what was entered for the other model.
  const { hourly_rate_minor, per_mile_rate_minor } = draft.rates;
  return inUnit({ ...draft, model, rates: { ...rates, hourly_rate_minor, per_mile_rate_minor } }, draft.unit);
}

/** The fee of a journey whose distance is given in the draft's unit; null while the draft cannot price it. */
export function exampleFee(draft: DeliveryPricingDraft, distance: number, minutes: number): number | null {
  // The fee calculation takes metres, so the unit is resolved here; the draft's rates are in miles
  // already.
  const metres = distance * (draft.unit === 'km' ? 1000 : METRES_PER_MILE);
  // Half-typed text, a value out of range and a pricing without a rate above zero all throw on the
  // way, and each simply means that there is no example to show.
  try {
    return calculateAdHocDeliveryFee(readDeliveryPricingDraft(draft), metres, minutes * 60);
  } catch {
    return null;
  }
}
