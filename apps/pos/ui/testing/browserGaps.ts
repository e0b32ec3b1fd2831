import { afterEach } from 'vitest';

// What the toolkit expects of a browser and jsdom lacks. Tests that run in plain Node are left alone.
if (typeof document !== 'undefined') {
  const ignore = () => {};
  Object.assign(window, {
    matchMedia: (media: string) => ({
      media,
      matches: false,
      addEventListener: ignore,
      removeEventListener: ignore,
      addListener: ignore,
      removeListener: ignore,
    }),
    ResizeObserver: class {
      observe = ignore;
      unobserve = ignore;
      disconnect = ignore;
    },
  });
  // React would go on drawing what a test leaves mounted, and fail once the file has ended and its window with it.
  const { cleanup, configure, getConfig } = await import('@testing-library/react');
  afterEach(cleanup);

  // A button takes its first press once React has run its effects, which is a moment after it can be found.
  const { asyncWrapper } = getConfig();
  const { setImmediate: nextTurn } = globalThis;
  configure({
    // On a busy machine what a test waits for can take a while.
    asyncUtilTimeout: 10_000,
    asyncWrapper: (wait) =>
      asyncWrapper(async () => {
        const found = await wait();
        await new Promise((resolve) => nextTurn(resolve));
        return found;
      }),
  });
}
