/** The name as outlines, on a ground of 114 by 19. Where one crosses itself, the inside stays open. */
export const wordmark = {
  K: 'M0 .4h3.7v7.5L11.6 .4h5L7.4 9.1l9.7 9.5h-5.1l-8.3-8.2v8.2H0Z',
  O: 'M27.2 0a9.5 9.5 0 1 0 0 19a9.5 9.5 0 1 0 0-19Zm0 3.5a5.8 6 0 1 1 0 12a5.8 6 0 1 1 0-12Z',
  R: 'M40.8 .4h9.1a6.1 6.1 0 0 1 2.1 11.83l4.9 6.37h-4.6l-4.4-6h-3.4v6h-3.7Zm3.7 3.3v5.6h5a2.8 2.8 0 0 0 0-5.6Z',
  V: 'M58 .4h4.1l5.6 13.9L73.3 .4h4.1l-7.7 18.2h-4Z',
  E: 'M80.6 .4h14.3v3.3H84.3v4.1h9.4v3.3h-9.4v4.2h10.6v3.3H80.6Z',
  L: 'M99.6 .4h3.7v14.9H114v3.3H99.6Z',
};
