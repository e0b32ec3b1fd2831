const LOW_BELOW = 90;
const COMPACT_BELOW = 120;
const NARROW_BELOW = 170;
const SLIM_BELOW = 84;
const SLIVER_BELOW = 62;

/** A half-width card can be 50 px across. Its type steps down, so that words and prices stay whole. */
const FULL_TYPE = { title: 16, price: 14, tag: 12, badge: 11 };
const SMALLER_TYPES = [
  { below: SLIVER_BELOW, title: 10, price: 11, tag: 9, badge: 9 },
  { below: SLIM_BELOW, title: 11, price: 11, tag: 10, badge: 10 },
  { below: 102, title: 13, price: 13, tag: 9.5, badge: 11 },
];

export type CardMeasures = ReturnType<typeof cardMeasures>;

/** What fits on a card of this size. */
export function cardMeasures(width: number, height: number) {
  const isLow = height < LOW_BELOW;
  const isCompact = isLow || width < COMPACT_BELOW;
  const isSlim = width < SLIM_BELOW;
  const compactInset = isSlim ? 4 : 6;
  return {
    type: SMALLER_TYPES.find(({ below }) => width < below) ?? FULL_TYPE,
    inset: isCompact ? compactInset : 15,
    /** The title and the footer get one line each. */
    isLow,
    isCompact,
    isSlim,
    /** A tag fits beside the price or above it. */
    fitsPriceAndTag: !isLow || width >= NARROW_BELOW,
    fitsPricePrefix: width >= SLIVER_BELOW,
    fitsTwoPrefixes: width >= NARROW_BELOW,
  };
}
