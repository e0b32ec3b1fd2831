export const COLLAPSED_WIDTH = 45;
export const EXPANDED_WIDTH = 151;
export const ENTRY_HEIGHT = 45;
export const ROW_PADDING = 16;
const EXPANSION_WIDTH = EXPANDED_WIDTH - COLLAPSED_WIDTH;
const ROOMY_PITCH = COLLAPSED_WIDTH + 60;
/** Kept free on either side of the strip, for the user's button and for the widened settings entry. */
const SIDE_ROOM = 140;

/** A tab on show: its place among the weights, and its width when selected. */
export interface TabMetrics {
  index: number;
  selectedWidth: number;
}

/** One number for each entry: 1 for the selected one and 0 for the others, in between while the selection moves. */
export type Weights = readonly number[];

export interface TabStrip {
  tabs: readonly TabMetrics[];
  /** From the start of one collapsed tab to the start of the next. */
  pitch: number;
  width: number;
}

/** In a narrow window the tabs close up, rather than run under their neighbours. */
export function tabStrip(tabs: readonly TabMetrics[], windowWidth: number): TabStrip {
  const gaps = tabs.length - 1;
  const room = windowWidth - 2 * SIDE_ROOM - EXPANDED_WIDTH;
  const pitch = Math.max(COLLAPSED_WIDTH, Math.min(ROOMY_PITCH, room / gaps));
  return { tabs, pitch, width: gaps * pitch + EXPANDED_WIDTH };
}

/** The place between the last tab and the widened settings entry, which no screen needs. */
export function freeBarSpace(tabs: readonly TabMetrics[], windowWidth: number) {
  const besideTabs = (windowWidth - tabStrip(tabs, windowWidth).width) / 2;
  return { right: SIDE_ROOM, maxWidth: besideTabs - SIDE_ROOM - ROW_PADDING };
}

/** How much wider than its icon an entry is. */
export function growthOf({ index, selectedWidth }: TabMetrics, weights: Weights): number {
  'worklet';
  return (selectedWidth - COLLAPSED_WIDTH) * (weights[index] ?? 0);
}

/** Where a tab starts in its strip. The width that no tab has grown into is shared among the gaps. */
export function tabLeft({ tabs, pitch }: TabStrip, position: number, weights: Weights): number {
  'worklet';
  let grownBefore = 0;
  let grown = 0;
  for (const [place, tab] of tabs.entries()) {
    grown += growthOf(tab, weights);
    if (place < position) grownBefore = grown;
  }
  return (
    position * pitch + grownBefore + (position * (EXPANSION_WIDTH - grown)) / Math.max(1, tabs.length - 1)
  );
}

/** The highlight's left edge: where each entry would start if selected, blended by the weights. */
export function highlightLeft(
  { tabs, pitch }: TabStrip,
  settings: TabMetrics,
  weights: Weights,
  bar: { menuLeft: number; rowWidth: number },
): number {
  'worklet';
  let left = (bar.rowWidth - ROW_PADDING - settings.selectedWidth) * (weights[settings.index] ?? 0);
  for (const [position, tab] of tabs.entries()) {
    const extraGap = (EXPANDED_WIDTH - tab.selectedWidth) / Math.max(1, tabs.length - 1);
    left += (bar.menuLeft + position * (pitch + extraGap)) * (weights[tab.index] ?? 0);
  }
  return left;
}
