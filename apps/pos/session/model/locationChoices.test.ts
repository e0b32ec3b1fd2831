import { expect, it } from 'vitest';
import type { Restaurant } from './account';
import { matchingLocations, resellerChoices } from './locationChoices';

const location = (name: string, fields: Partial<Restaurant> = {}): Restaurant => ({
  id: name,
  name,
  friendlyId: '',
  address: '',
  countryCode: 'GB',
  organizationId: 'one',
  organizationName: 'One Ltd',
  ...fields,
});

it('finds a callsign first, then names that begin with the query, and at most twelve', () => {
  const locations = [
    location('Anchor', { address: '1 Bay Road' }),
    location('Bayside'),
    location('Bay Leaf'),
    location('Zest', { friendlyId: 'BA-Y' }),
    location('Crown'),
  ];
  const found = matchingLocations(locations, ' b ay ').map(({ name }) => name);
  expect(found).toEqual(['Zest', 'Bay Leaf', 'Bayside', 'Anchor']);
  expect(matchingLocations(locations, ' - ')).toEqual([]);
  expect(matchingLocations(Array(13).fill(location('Bay')), 'bay')).toHaveLength(12);
});

it('groups locations by reseller and counts their organisations', () => {
  const partner = { partnerId: 'p', partnerName: 'Northgate' };
  const choices = resellerChoices([
    location('A', partner),
    location('B'),
    location('C', { ...partner, organizationId: 'two' }),
    location('D', partner),
  ]);
  expect(choices.map(({ name, description }) => `${name}: ${description}`)).toEqual([
    'Northgate: 2 organizations',
    'Direct restaurants: 1 organization',
  ]);
});
