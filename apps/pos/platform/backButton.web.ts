import type { Unsubscribe } from '@/lib/listeners';

let handlers: { handle: () => boolean }[] = [];

// Escape is the back button. It is heard on release, like the toolkit's own modals hear it.
globalThis.window?.addEventListener(
  'keyup',
  (event) => {
    if (event.key === 'Escape' && handlers.some(({ handle }) => handle())) event.stopPropagation();
  },
  { capture: true },
);

export function onBackPress(handle: () => boolean): Unsubscribe {
  const entry = { handle };
  handlers = [entry, ...handlers];
  return () => {
    handlers = handlers.filter((other) => other !== entry);
  };
}
