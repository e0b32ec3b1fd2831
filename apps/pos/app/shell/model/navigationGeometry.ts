export const COLLAPSED_WIDTH = 45;
export const EXPANDED_WIDTH = 151;
export const ENTRY_HEIGHT = 45;
export const ROW_PADDING = 16;
const EXPANSION_WIDTH = EXPANDED_WIDTH - COLLAPSED_WIDTH;
/** From the start of one collapsed tab to the start of the next. */
export const TAB_PITCH = COLLAPSED_WIDTH + 60;

/** A tab on show: its place among the weights, and its width when selected. */
export interface TabMetrics {
  index: number;
  selectedWidth: number;
}

/** One number for each entry: 1 for the selected one and 0 for the others, in between while the selection moves. */
export type Weights = readonly number[];

export const stripWidth = (tabCount: number): number =>
  (tabCount - 1) * TAB_PITCH + COLLAPSED_WIDTH + EXPANSION_WIDTH;

/** How much wider than its icon an entry is. */
export function growthOf({ index, selectedWidth }: TabMetrics, weights: Weights): number {
  'worklet';
  return (selectedWidth - COLLAPSED_WIDTH) * (weights[index] ?? 0);
}

/** How far a tab is pushed along. The width that no tab has grown into is shared among the gaps. */
export function tabOffset(tabs: readonly TabMetrics[], position: number, weights: Weights): number {
  'worklet';
  let grownBefore = 0;
  let grown = 0;
  for (const [place, tab] of tabs.entries()) {
    grown += growthOf(tab, weights);
    if (place < position) grownBefore = grown;
  }
  return grownBefore + (position * (EXPANSION_WIDTH - grown)) / Math.max(1, tabs.length - 1);
}

/** The highlight's left edge: where each entry would start if selected, blended by the weights. */
export function highlightLeft(
  tabs: readonly TabMetrics[],
  settings: TabMetrics,
  weights: Weights,
  bar: { menuLeft: number; rowWidth: number },
): number {
  'worklet';
  let left = (bar.rowWidth - ROW_PADDING - settings.selectedWidth) * (weights[settings.index] ?? 0);
  for (const [position, tab] of tabs.entries()) {
    const extraGap = (EXPANDED_WIDTH - tab.selectedWidth) / Math.max(1, tabs.length - 1);
    left += (bar.menuLeft + position * (TAB_PITCH + extraGap)) * (weights[tab.index] ?? 0);
  }
  return left;
}
