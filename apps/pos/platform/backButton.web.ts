import type { Unsubscribe } from '@/lib/listeners';

interface Handler {
  handle(): boolean;
}

// As on Android, an open window hears the button before any screen does.
const handlers = { window: [] as Handler[], screen: [] as Handler[] };
const pressBack = () => [...handlers.window, ...handlers.screen].some(({ handle }) => handle());

// Escape is the back button. It is heard on release, like the toolkit's own modals hear it.
globalThis.window?.addEventListener(
  'keyup',
  (event) => {
    if (event.key === 'Escape' && pressBack()) event.stopPropagation();
  },
  { capture: true },
);

export function onBackPress(handle: () => boolean, owner: keyof typeof handlers = 'screen'): Unsubscribe {
  const entry = { handle };
  handlers[owner] = [entry, ...handlers[owner]];
  return () => {
    handlers[owner] = handlers[owner].filter((other) => other !== entry);
  };
}
