/*
 * Checks pricing, the editable pricing draft and availability through their exported functions.
 * Fees and stored values are compared exactly, because rounding and unit conversion are where a
 * small change would show. The refusal tables start from a valid fixture and alter it, so that the
 * expected message can be traced to that change. The draft tests go through typing, storing and
 * showing again in either unit.
 */
import { describe, expect, it } from 'vitest';
import { scheduleTimeLabel, validateDeliveryAvailability } from './deliveryAvailability';
import {
  calculateAdHocDeliveryFee,
  METRES_PER_MILE,
  suggestedDeliveryRates,
  validateDeliveryPricing,
} from './deliveryPricing';
import { managedPricingSentence } from './deliverySettings';
import {
  deliveryPricingDraft,
  exampleFee,
  inUnit,
  readDeliveryPricingDraft,
  withSuggestedRates,
  withTypedRate,
} from './pricingDraft';

const stepped = { pricing_mode: 'ad_hoc', ...suggestedDeliveryRates } as const;
/**
 * The fee model is left to the defaults, which makes this a time_and_distance pricing.
 */
const timed = { pricing_mode: 'ad_hoc', hourly_rate_minor: 1200, per_mile_rate_minor: 100 } as const;

describe('pricing', () => {
  // The stepped rows sit on either side of a boundary: exactly 2 miles is two steps after the
  // first mile, 500 + 150, and one millimetre more starts a third. In the last row 1560 seconds
  // cost 520 and 3.728 miles cost 372.82, rounded together to 893.
  it.each([
    [stepped, 0, 0, 500],
    [stepped, 2 * METRES_PER_MILE, 0, 650],
    [stepped, 2 * METRES_PER_MILE + 0.001, 0, 725],
    [timed, 2000, 600, 324],
    [timed, 6000, 1560, 893],
  ])('prices journey %#', (pricing, metres, seconds, fee) => {
    expect(calculateAdHocDeliveryFee(pricing, metres, seconds)).toBe(fee);
  });

  // The last row has an hourly and a per-mile rate above zero, but they do not count for
  // base_and_distance, whose own two fees are still zero.
  it.each([
    [{}, 'pricing method'],
    [{ ...timed, per_mile_rate_minor: '1' }, 'distance rate'],
    [{ ...timed, hourly_rate_minor: 12.5 }, 'delivery rates'],
    [{ ...timed, base_fee_minor: 10_000_001 }, 'delivery rates'],
    [{ ...timed, distance_increment_miles: -1 }, 'valid distances'],
    [{ ...timed, distance_increment_miles: 0 }, 'increments must be above zero'],
    [{ pricing_mode: 'ad_hoc' }, 'an hourly rate'],
    [{ ...timed, fee_model: 'base_and_distance' }, 'a base fee'],
  ])('refuses %j', (pricing, message) => expect(() => validateDeliveryPricing(pricing)).toThrow(message));

  it('refuses journeys that cannot be priced', () => {
    expect(() => calculateAdHocDeliveryFee(timed, 1, NaN)).toThrow('valid driving route');
    // About 6.2 million miles at 100 each exceeds the highest fee, although the distance is a
    // valid number.
    expect(() => calculateAdHocDeliveryFee(timed, 1e10, 0)).toThrow('too long to quote');
  });

  it('words a managed pricing in kilometres unless it names a unit', () => {
    // The fixture names no unit. 1 mile and 0.5 mile are 1.609 and 0.805 km, shown to one decimal
    // place.
    expect(managedPricingSentence(stepped, 'GBP')).toBe(
      '£5.00 for the first 1.6 km, then £0.75 per additional 0.8 km, rounded up.',
    );
  });
});

describe('the pricing draft', () => {
  const miles = deliveryPricingDraft(timed);
  const km = inUnit(miles, 'km');

  // In kilometres a distance shrinks when stored as miles (5 becomes 3.1068...), while a price per
  // kilometre grows into a price per mile (1.00 becomes 160.9344 minor units). Typing 0.333 keeps
  // its fraction for the per-mile rate only; the hourly rate is rounded to 33.
  it.each([
    [km, 'included_miles', '5', 3.106855961187],
    [km, 'included_miles', ' 5 ', 3.106855961187],
    [km, 'per_mile_rate_minor', '1', 160.9344],
    [miles, 'included_miles', '1,5', 1.5],
    [miles, 'included_miles', '100', 100],
    [miles, 'per_mile_rate_minor', '0.333', 33.3],
    [miles, 'hourly_rate_minor', '0.333', 33],
    [miles, 'base_fee_minor', '5.', 500],
  ] as const)('stores typed value %#', (draft, field, typed, stored) => {
    expect(readDeliveryPricingDraft(withTypedRate(draft, field, typed))[field]).toBe(stored);
  });

  // The included miles are not used by this draft's fee model, and a bad text there still blocks
  // both the save and the example.
  it.each(['', '.5', '1,5,0', '-1'])('refuses "%s", even in a hidden field', (typed) => {
    const draft = withTypedRate(miles, 'included_miles', typed);
    expect(() => readDeliveryPricingDraft(draft)).toThrow('Enter valid delivery prices and distances.');
    expect(exampleFee(draft, 2, 10)).toBeNull();
  });

  it('shows another unit without drifting, and prices its examples in it', () => {
    // The values follow the order in which inUnit builds them: price per distance, included
    // distance, increment.
    expect(Object.values(km.distances)).toEqual(['0.621371192', '1.6', '0.8']);
    // Holds exactly because the miles in rates are untouched by the switch; converting the rounded
    // 1.6 km back would not give 1.
    expect(inUnit(km, 'mi')).toEqual(miles);
    // 2 km is 1.24 miles, one step past the first mile, so 500 + 75. 3 km takes two steps and 6 km
    // takes six.
    expect([2, 3, 6].map((distance) => exampleFee(withSuggestedRates(km), distance, 0))).toEqual([
      575, 650, 950,
    ]);
  });
});

describe('availability', () => {
  const night = (day_of_week: number) => ({ day_of_week, start_time: '22:00', end_time: '02:00' });
  // The days are out of order on purpose, and the disabled pickup has an empty list.
  const valid = {
    time_format: '24h',
    is_manually_closed: false,
    delivery_enabled: true,
    pickup_enabled: false,
    delivery_schedule: [night(3), night(1)],
    pickup_schedule: [],
  };

  it('sorts the days, and lets a method that is off have none', () => {
    expect(validateDeliveryAvailability(valid)).toEqual({
      ...valid,
      delivery_schedule: [night(1), night(3)],
    });
  });

  // Each change replaces whole fields of the valid settings. The last row shows that times are
  // checked for pickup although it is switched off.
  it.each([
    [{ time_format: '' }, 'Select a valid time format.'],
    [{ pickup_enabled: 1 }, 'Invalid availability setting.'],
    [{ pickup_enabled: true }, 'Select at least one day for pickup.'],
    [{ delivery_schedule: [night(1), night(1)] }, 'Enter valid delivery times.'],
    [{ delivery_schedule: [night(8)] }, 'Enter valid delivery times.'],
    [{ pickup_schedule: [{ ...night(1), end_time: '24:00' }] }, 'Enter valid pickup times.'],
  ])('refuses %j', (change, message) => {
    expect(() => validateDeliveryAvailability({ ...valid, ...change })).toThrow(message);
  });

  it('shows midnight and noon as twelve', () => {
    const shown = ['00:30', '12:05', '17:00'].map((time) => scheduleTimeLabel(time, '12h'));
    expect(shown).toEqual(['12:30 AM', '12:05 PM', '5:00 PM']);
  });
});
