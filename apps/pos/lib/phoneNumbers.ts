import {
  type CountryCode,
  getCountryCallingCode,
  isSupportedCountry,
  parsePhoneNumberFromString,
} from 'libphonenumber-js';

function supportedCountry(countryCode?: string | null): CountryCode | undefined {
  const country = countryCode?.trim().toUpperCase() ?? '';
  return isSupportedCountry(country) ? country : undefined;
}

/** What a phone field starts with: "+44 " for "gb", and "+" alone for a country that is not known. */
export function dialPrefix(countryCode?: string | null): string {
  const country = supportedCountry(countryCode);
  return country ? `+${getCountryCallingCode(country)} ` : '+';
}

/** "+" and 8 to 15 digits, however they are spaced. */
export function isInternationalNumber(phone: string): boolean {
  return /^\+[1-9]\d{7,14}$/.test(phone.replace(/[\s()-]/g, ''));
}

/** The E.164 form of a number as dialled in a country, or the empty text when it cannot be a phone number. */
export function internationalNumber(dialled: string, countryCode?: string | null): string {
  // Typed or pasted whole, it stands behind the calling code that the field starts with: "+44 44 7700 900123".
  const whole = dialled.replace(/^\+(\d{1,3}) +(?=\1)/, '+');
  const country = supportedCountry(countryCode);
  const numbers = [dialled, whole].flatMap((text) => parsePhoneNumberFromString(text, country) ?? []);
  const number = numbers.find((each) => each.isValid()) ?? numbers.find((each) => each.isPossible());
  return number?.number ?? '';
}
