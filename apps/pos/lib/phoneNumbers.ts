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
  const parsed = parsePhoneNumberFromString(dialled, supportedCountry(countryCode));
  if (parsed?.isPossible()) return parsed.number;
  // Typed or pasted whole, behind the calling code that the field starts with: "+44 44 7700 900123".
  const whole = dialled.replace(/^\+(\d{1,3}) +(?=\1)/, '+');
  return whole === dialled ? '' : internationalNumber(whole);
}
