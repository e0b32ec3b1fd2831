import { mergedSpans, type Span } from '@/lib/spans';
import { type Axis, crossings, type Outline } from './outline';

/** A connector keeps this far from every obstacle, on both axes. */
const CLEARANCE = 1;

/** Whether the stretch between two positions of one line is free. */
export type ClearStretch = (from: number, to: number) => boolean;

/** The free stretches of the line that runs along `axis` at `level`. */
export type ClearLine = (axis: Axis, level: number) => ClearStretch;

function blockedSpans(obstacles: readonly Outline[], axis: Axis, level: number): Span[] {
  const spans: Span[] = [];
  for (const obstacle of obstacles) {
    const { left, top, right, bottom } = obstacle.box;
    if (level < (axis === 'x' ? top : left) - CLEARANCE) continue;
    if (level > (axis === 'x' ? bottom : right) + CLEARANCE) continue;
    for (const offset of [0, -CLEARANCE, CLEARANCE]) {
      const margin = offset === 0 ? CLEARANCE : 0;
      const edges = crossings(obstacle, axis, level + offset);
      for (let index = 0; index + 1 < edges.length; index += 2) {
        spans.push({ start: (edges[index] ?? 0) - margin, end: (edges[index + 1] ?? 0) + margin });
      }
    }
  }
  return spans;
}

/**
 * Connectors run only along grid lines, so each line is cut against the obstacles once, when first asked about.
 * Testing points instead would take millions of tests to find that there is no way through.
 */
export function clearOf(obstacles: readonly Outline[]): ClearLine {
  return (axis, level) => {
    let spans: Span[] | undefined;
    return (from, to) => {
      spans ??= mergedSpans(blockedSpans(obstacles, axis, level));
      const low = Math.min(from, to);
      for (const span of spans) if (span.end >= low) return span.start > Math.max(from, to);
      return true;
    };
  };
}
