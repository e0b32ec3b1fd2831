import { compareAlphabetical, groupBy } from '@/lib/collections';
import type { Restaurant } from './account';

const DIRECT = 'direct';
const MAX_MATCHES = 12;

export interface Choice {
  id: string;
  name: string;
  description: string;
  /** What a screen reader says, when that is more than the name. */
  label?: string;
}

const joined = (parts: string[], separator: string) => parts.filter(Boolean).join(separator);

export const resellerIdOf = (location: Restaurant): string => location.partnerId || DIRECT;

export const whereabouts = (location: Restaurant): string => location.address || location.organizationName;

export function ownerChoices(locations: Restaurant[]): Choice[] {
  return locations.map((location) => {
    const { id, name, friendlyId } = location;
    return {
      id,
      name: joined([name, friendlyId], ' · '),
      description: whereabouts(location),
      label: joined([name, friendlyId && `Callsign ${friendlyId}`, whereabouts(location)], ', '),
    };
  });
}

export function resellerChoices(locations: Restaurant[]): Choice[] {
  return [...groupBy(locations, resellerIdOf)].map(([id, group]) => {
    const count = new Set(group.map(({ organizationId }) => organizationId)).size;
    return {
      id,
      name: id === DIRECT ? 'Direct restaurants' : (group[0]?.partnerName ?? ''),
      description: `${count} ${count === 1 ? 'organization' : 'organizations'}`,
    };
  });
}

export function delegateChoices(locations: Restaurant[]): Choice[] {
  return locations.map(({ id, name, friendlyId, organizationName, address }) => ({
    id,
    name,
    description: joined([friendlyId, organizationName, address], ' · '),
  }));
}

/** Callsigns are read out over the phone: case, blanks and hyphens don't count. */
export const normalised = (text: string | null | undefined): string =>
  (text ?? '').toLowerCase().replace(/[\s-]+/g, '');

/** An exact callsign first, then the names that begin with the query, then the rest. */
export function matchingLocations(locations: Restaurant[], query: string): Restaurant[] {
  const wanted = normalised(query);
  if (!wanted) return [];
  const rankOf = ({ friendlyId, name }: Restaurant) => {
    if (normalised(friendlyId) === wanted) return 0;
    return normalised(name).startsWith(wanted) ? 1 : 2;
  };
  return locations
    .filter(({ friendlyId, name, organizationName, address }) =>
      [friendlyId, name, organizationName, address].some((text) => normalised(text).includes(wanted)),
    )
    .sort((a, b) => rankOf(a) - rankOf(b) || compareAlphabetical(a.name, b.name))
    .slice(0, MAX_MATCHES);
}
