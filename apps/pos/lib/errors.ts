/** The message of anything thrown or answered as an error, or the fallback when it carries none. */
export function errorMessage(error: unknown, fallback = ''): string {
  if (typeof error === 'string') return error || fallback;
  if (typeof error === 'object' && error !== null && 'message' in error) {
    return String(error.message ?? '') || fallback;
  }
  return fallback;
}
