import { FADING_BLUR_SELECTOR } from './FadingBlur.web';

const FADE = { duration: 150, easing: 'ease-out' };

const mayAnimate = () =>
  'animate' in document.body && !matchMedia('(prefers-reduced-motion: reduce)').matches;

/** The largest parts of a window that can fade: a blur inside a fading parent would have nothing to blur. */
function layersOf(parent: Element): Element[] {
  return [...parent.children].flatMap((child) =>
    child.querySelector(FADING_BLUR_SELECTOR) ? layersOf(child) : child,
  );
}

/** The window's only child draws no box of its own, so cannot fade. */
const windowLayers = ({ firstElementChild: content }: Element) => (content ? layersOf(content) : []);

export function fadeIn(window: HTMLElement): void {
  if (!mayAnimate()) return;
  for (const layer of windowLayers(window)) layer.animate([{ opacity: 0, offset: 0 }], FADE);
}

/** Of each of the page's style sheets: the copy that all pictures share, and the rules that it has been given. */
const sharedCopies = new WeakMap<CSSStyleSheet, { copy: CSSStyleSheet; given: Set<CSSRule> }>();

/** A page only gains rules. Copying them all for each closing window took as long as drawing its picture. */
function copyOf(sheet: CSSStyleSheet): CSSStyleSheet {
  const { copy, given } = sharedCopies.get(sheet) ?? { copy: new CSSStyleSheet(), given: new Set() };
  sharedCopies.set(sheet, { copy, given });
  for (const [index, rule] of [...sheet.cssRules].entries()) {
    if (given.has(rule)) continue;
    given.add(rule);
    copy.insertRule(rule.cssText, Math.min(index, copy.cssRules.length));
  }
  return copy;
}

/**
 * As on Android, a closed window is gone at once and only its picture fades. The picture sits in a closed
 * shadow tree, where neither touches nor assistive tools find it.
 */
export function fadeOutPictureOf(window: HTMLElement): void {
  if (window.inert || !mayAnimate()) return;
  const frame = document.createElement('div');
  frame.inert = true;
  const shadow = frame.attachShadow({ mode: 'closed' });
  shadow.adoptedStyleSheets = [...document.styleSheets].map(copyOf);
  const picture = shadow.appendChild(window.cloneNode(true) as HTMLElement);
  window.after(frame);

  const copies = picture.querySelectorAll('*');
  window.querySelectorAll('*').forEach(({ scrollLeft, scrollTop }, index) => {
    if (scrollLeft || scrollTop) copies[index]?.scrollTo(scrollLeft, scrollTop);
  });
  const fades = windowLayers(picture).map(
    (layer) => layer.animate([{ opacity: 0 }], { ...FADE, fill: 'forwards' }).finished,
  );
  void Promise.allSettled(fades).then(() => frame.remove());
}
