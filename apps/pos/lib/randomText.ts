/** Ten or eleven random base-36 digits. Good for telling things apart, not for secrets. */
export function randomBase36(): string {
  return Math.random().toString(36).slice(2);
}
