import { AsYouType } from 'libphonenumber-js';

/**
 * The phone value for what was typed or pasted: one "+", then only digits and their usual punctuation. A number that brings
 * its own "+" takes the place of the calling code that the field starts with.
 */
export function phoneFromEntry(text: string): string {
  return `+${text.replace(/^\d{1,3} *\+/, '').replace(/[^\d ()-]/g, '')}`;
}

/** The country whose flag the number shows. */
export function phoneCountry(phone: string): string | undefined {
  const number = phone.replace(/[\s()-]/g, '');
  if (number.startsWith('+44')) return 'GB';
  if (number.startsWith('+46')) return 'SE';
  if (!number.startsWith('+1')) return undefined;
  // Twenty-five countries share +1, and only the area code tells them apart.
  const parser = new AsYouType();
  parser.input(number);
  return parser.getCountry() ?? 'US';
}
