export function twoDigits(value: number | string): string {
  'worklet';
  return String(value).padStart(2, '0');
}

/** YYYY-MM-DD by the device's own calendar. For the restaurant's, see `zonedTime`. */
export function deviceDateText(date: Date): string {
  return [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(twoDigits).join('-');
}
