/** The address of every sound started since the app did. */
export const soundsPlayed: string[] = [];
