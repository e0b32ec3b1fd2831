import { getCountryCallingCode, isSupportedCountry } from 'libphonenumber-js';

/** What a phone field starts with: "+44 " for "gb", and "+" alone for a country that is not known. */
export function dialPrefix(countryCode?: string | null): string {
  const country = countryCode?.trim().toUpperCase() ?? '';
  return isSupportedCountry(country) ? `+${getCountryCallingCode(country)} ` : '+';
}

/** "+" and 8 to 15 digits, however they are spaced. */
export function isInternationalNumber(phone: string): boolean {
  return /^\+[1-9]\d{7,14}$/.test(phone.replace(/[\s()-]/g, ''));
}
