import type { GestureResponderEvent } from 'react-native';

/** What a change next to `pressed` can push along: the siblings of it and of its ancestors. */
function neighboursOf(pressed: Element): Element[] {
  const parent = pressed.parentElement;
  if (!parent || parent === document.body) return [];
  return [...[...parent.children].filter((child) => child !== pressed), ...neighboursOf(parent)];
}

const topOf = (element: Element) => element.getBoundingClientRect().top;

export function animateNextLayout(press: GestureResponderEvent, durationMs: number): void {
  const pressed: unknown = press.currentTarget;
  if (!(pressed instanceof Element && 'animate' in pressed)) return;
  const timing = { duration: durationMs, easing: 'ease-in-out' };
  const topsBefore = new Map(neighboursOf(pressed).map((element) => [element, topOf(element)]));

  const observer = new MutationObserver((changes) => {
    observer.disconnect();
    for (const added of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (added instanceof Element) added.animate([{ opacity: 0, offset: 0 }], timing);
    }
    const shifts = [...topsBefore].map(([element, top]) => ({ element, shift: top - topOf(element) }));
    for (const { element, shift } of shifts) {
      if (shift !== 0) element.animate([{ translate: `0 ${shift}px`, offset: 0 }], timing);
    }
  });
  observer.observe(document.body, { childList: true, subtree: true });
  setTimeout(() => observer.disconnect(), durationMs);
}
