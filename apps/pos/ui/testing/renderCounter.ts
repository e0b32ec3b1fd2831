/** The little of React's own tree that counting needs. */
interface Fiber {
  type: unknown;
  flags: number;
  child: Fiber | null;
  sibling: Fiber | null;
  alternate: Fiber | null;
}

/** React marks a component whose function it has just run. */
const PERFORMED_WORK = 1;

let counts: Record<string, number> | null = null;

function tally(first: Fiber | null, into: Record<string, number>): void {
  for (let fiber = first; fiber; fiber = fiber.sibling) {
    const name = typeof fiber.type === 'function' && fiber.type.name;
    if (name && fiber.flags & PERFORMED_WORK) into[name] = (into[name] ?? 0) + 1;
    // A subtree that React skipped still carries the marks of its last rendering.
    if (fiber.child !== fiber.alternate?.child) tally(fiber.child, into);
  }
}

// React looks for this hook as it loads, which is why this file is part of the test set-up.
Object.assign(globalThis, {
  __REACT_DEVTOOLS_GLOBAL_HOOK__: {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_: number, root: { current: Fiber }) => counts && tally(root.current, counts),
  },
});

/**
 * How often each component rendered while the action ran, by the name of its function:
 *
 *     expect(await rendersDuring(() => fireEvent.click(key))).not.toHaveProperty('KeyButton');
 */
export async function rendersDuring(action: () => unknown): Promise<Record<string, number>> {
  const rendered = {};
  counts = rendered;
  try {
    await action();
  } finally {
    counts = null;
  }
  return rendered;
}
