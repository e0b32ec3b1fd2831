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

function pageStyles(): CSSStyleSheet {
  const rules = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules]);
  const copy = new CSSStyleSheet();
  copy.replaceSync(rules.map(({ cssText }) => cssText).join(''));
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
  shadow.adoptedStyleSheets = [pageStyles()];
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
