export interface Point {
  pageX: number;
  pageY: number;
}

export interface Panel {
  measureInWindow(answer: (x: number, y: number, width: number, height: number) => void): void;
}

/** A finger that strays further than this is dragging. */
const TAP_SLOP = 8;

const strayed = (from: Point, to: Point) =>
  Math.hypot(to.pageX - from.pageX, to.pageY - from.pageY) > TAP_SLOP;

/** A panel that cannot be measured might be anywhere, so it is never clear. */
function isClearOf(panel: Panel, points: Point[]): Promise<boolean> {
  return new Promise((resolve) =>
    panel.measureInWindow((x, y, width, height) => {
      const isMeasured = [x, y, width, height].every(Number.isFinite) && width > 0 && height > 0;
      const isHit = ({ pageX, pageY }: Point) =>
        pageX >= x && pageX <= x + width && pageY >= y && pageY <= y + height;
      resolve(isMeasured && !points.some(isHit));
    }),
  );
}

/** Follows one touch at a time and reports a tap that fell outside every one of `panels`. */
export function createOutsideTap(panels: ReadonlySet<Panel>, onOutsideTap: (at: Point) => void) {
  let origin: Point | null = null;
  return {
    start({ pageX, pageY }: Point) {
      origin = { pageX, pageY };
    },
    move(point: Point) {
      if (origin && strayed(origin, point)) origin = null;
    },
    cancel() {
      origin = null;
    },
    async end(to: Point) {
      const from = origin;
      origin = null;
      if (!from || strayed(from, to) || panels.size === 0) return;

      const measured = [...panels];
      const clear = await Promise.all(measured.map((panel) => isClearOf(panel, [from, to])));
      // A panel that came or went meanwhile may have been what the finger was after.
      const unchanged = panels.size === measured.length && measured.every((panel) => panels.has(panel));
      if (unchanged && clear.every(Boolean)) onOutsideTap(to);
    },
  };
}
