/** On Android the drawing engine is part of the app. */
export const loadSkia = (): Promise<void> => Promise.resolve();
