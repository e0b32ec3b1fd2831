/*
 * Holds a small made-up address book in memory and searches it by id, postcode or typed words. The
 * list is built once at load from four streets of eight houses each, and the lookups read from it
 * without changing it. Searching compares normalised words and can rank the matches by
 * straight-line distance from a given point.
 */
import { type Coordinates, comparableAddress, type DeliveryPlace } from '@/delivery/model/addressLookup';
import { straightLineMetres } from './quote';

export interface Address extends DeliveryPlace {
  id: string;
  postcode: string;
}

/** Invented streets, ever further from the demo restaurant: about 0.4, 2, 5 and 24 miles by road. */
const STREETS = [
  { street: 'Lantern Row', town: 'London', postcode: 'EC1R 9ZA', latitude: 51.53, longitude: -0.106 },
  { street: 'Juniper Walk', town: 'London', postcode: 'N1 9ZB', latitude: 51.5485, longitude: -0.098 },
  { street: 'Heron Wharf', town: 'London', postcode: 'E14 9ZD', latitude: 51.508, longitude: -0.022 },
  { street: 'Windmill Rise', town: 'St Albans', postcode: 'AL1 9ZE', latitude: 51.75, longitude: -0.33 },
];
const HOUSE_NUMBERS = [1, 2, 3, 4, 5, 6, 7, 8];
/**
 * About 5.6 metres of latitude, so the eight houses of a street get distinct positions in a line
 * running north.
 */
const DEGREES_PER_HOUSE = 0.00005;
const MAX_PREDICTIONS = 5;

/**
 * House 3 of the first street gets the id EC1R9ZA-3, the text "3 Lantern Row, London EC1R 9ZA" and
 * the latitude 51.53015.
 */
const ADDRESSES: Address[] = STREETS.flatMap(({ street, town, postcode, latitude, longitude }) =>
  HOUSE_NUMBERS.map((house) => ({
    id: `${postcode.replace(' ', '')}-${house}`,
    postcode,
    formattedAddress: `${house} ${street}, ${town} ${postcode}`,
    latitude: latitude + house * DEGREES_PER_HOUSE,
    longitude,
  })),
);

const wordsOf = (text: string) => comparableAddress(text).split(' ');

export const addressById = (id: string) => ADDRESSES.find((address) => address.id === id);

/**
 * Compares exactly, space included, so a typed postcode has to be normalised first.
 */
export const addressesAt = (postcode: string) => ADDRESSES.filter((address) => address.postcode === postcode);

/** The addresses in which each typed word begins a word, nearest first. */
export function searchAddresses(input: string, origin?: Coordinates): Address[] {
  const typed = wordsOf(input);
  const found = ADDRESSES.filter(({ formattedAddress }) =>
    typed.every((start) => wordsOf(formattedAddress).some((word) => word.startsWith(start))),
  );
  // Sorting in place is harmless because filter made a new array. Without an origin the matches
  // keep the order of the list.
  if (origin) found.sort((a, b) => straightLineMetres(origin, a) - straightLineMetres(origin, b));
  // Cut after sorting, so the nearest ones are kept: a search for "Lantern" matches eight houses
  // and returns five.
  return found.slice(0, MAX_PREDICTIONS);
}
