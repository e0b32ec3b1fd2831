// The app takes a quick second tap on the same spot for a slip, and a tap on what has just changed of itself for one
// that was meant for something else. Like staff, a journey pauses before it means one.
import type { Locator, Page } from '@playwright/test';
import { DOUBT_MS, EXPECTED_MS, type Spot, UNSEEN_MS, WIDE_REACH } from '@/ui/taps/repeatRule';

declare global {
  /** Resolves once a tap on the element's centre, or at the point, would be taken. */
  function untilFreshTap(aim: Element | Spot | null): Promise<void>;
}

const PATIENCE = {
  // What lies there by now may be a control whose press nothing undoes.
  pauseMs: DOUBT_MS + 50,
  reach: WIDE_REACH + 12,
  expectedMs: EXPECTED_MS,
  // Longer for a kitchen card or the caller's, which count as moved only halfway.
  unseenMs: UNSEEN_MS + 400,
};

/** Runs in the page before the app does. */
function watchScreen({ pauseMs, reach, expectedMs, unseenMs }: typeof PATIENCE) {
  // The app counts from the end of a tap's work, which on a loaded machine can be long after the lift.
  const LONGEST_WORK_MS = 2_000;
  // A list that never rests must not stop a journey.
  const LONGEST_UNREST_MS = 5_000;
  let lift = { x: 0, y: 0, at: -Infinity };
  let lastKey: Element | null = null;
  addEventListener(
    'pointerup',
    ({ target, clientX: x, clientY: y }) => {
      // The app does not hear of touches on the simulator, which lies outside the body.
      if (!document.body.contains(target as Node)) return;
      lift = { x, y, at: performance.now() };
      const control = (target as Element).closest('[role=button]');
      lastKey = control && /^\d$/.test(control.ariaLabel ?? '') ? control : null;
    },
    true,
  );

  // A part that is renamed or replaced may have moved its neighbours, too.
  const NEIGHBOURHOOD = 4;
  const changes = new WeakMap<Node, number>();
  new MutationObserver((records) => {
    const now = performance.now();
    const isExpected = now - lift.at < expectedMs;
    for (const { target } of records) {
      // The kitchen's cards glide, and take no tap meanwhile, whoever has moved them.
      if (isExpected && !(target as Element).closest('[data-testid=kitchen-grid]')) continue;
      let node: Node | null = target;
      for (let level = 0; node && level < NEIGHBOURHOOD; level++, node = node.parentNode)
        changes.set(node, now);
    }
  }).observe(document, { subtree: true, childList: true, attributeFilter: ['aria-label'] });

  /** When the element, or anything around it, last gained, lost or renamed a part by no tap. */
  const changedAt = (node: Node | null): number =>
    node ? Math.max(changes.get(node) ?? -Infinity, changedAt(node.parentNode)) : -Infinity;

  function uncoveredCentre(element: Element): Spot | null {
    const { left, top, width, height } = element.getBoundingClientRect();
    const [x, y] = [left + width / 2, top + height / 2];
    const control = element.closest('[role=button], [role=tab]') ?? element;
    return control.contains(document.elementFromPoint(x, y)) ? { x, y } : null;
  }

  globalThis.untilFreshTap = async (aim) => {
    const target = aim instanceof Element ? aim : aim && document.elementFromPoint(aim.x, aim.y);
    const freshAt = Math.min(performance.now(), lift.at + LONGEST_WORK_MS) + pauseMs;
    const giveUpAt = performance.now() + LONGEST_UNREST_MS;
    const locate = () => (aim instanceof Element ? uncoveredCentre(aim) : aim);
    while (performance.now() < giveUpAt) {
      // Asked anew each time, since more can change during the pause.
      const isSeen = performance.now() >= changedAt(target) + unseenMs;
      if (isSeen && performance.now() >= freshAt) return;
      const before = locate();
      await new Promise(requestAnimationFrame);
      const now = locate();
      const isStill = now && before?.x === now.x && before.y === now.y;
      // A tap where its keypad was counts as more typing just after that has gone.
      const isTyping = lastKey?.isConnected === false;
      if (isSeen && isStill && !isTyping && Math.hypot(now.x - lift.x, now.y - lift.y) > reach) return;
    }
  };
}

/** Waits, if it has to, so that a touch at the point is not taken for a repeat. */
export const untilFreshAt = (page: Page, point: Spot) => page.evaluate((at) => untilFreshTap(at), point);

const patientKinds = new WeakSet<Locator>();

/** From now on, every locator's `tap`, `click` and `check` wait likewise. Raw touch and mouse input never does. */
export async function tapPatiently(page: Page): Promise<void> {
  await page.context().addInitScript(watchScreen, PATIENCE);
  const locators: Locator = Object.getPrototypeOf(page.locator('body'));
  if (patientKinds.has(locators)) return;
  patientKinds.add(locators);

  for (const name of ['tap', 'click', 'check'] as const) {
    const act = locators[name];
    locators[name] = async function (this: Locator, options: Parameters<Locator['tap']>[0] = {}) {
      const { position, timeout } = options;
      // Only a tablet has the function: a guest's page has not.
      await this.evaluate(
        (element, offCentre) => globalThis.untilFreshTap?.(offCentre ? null : element),
        !!position,
        {
          timeout,
        },
      );
      return act.call(this, options);
    };
  }
}
