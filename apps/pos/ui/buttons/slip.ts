/** A finger that bounces comes down again this soon, and this near. */
const BOUNCE_MS = 200;
const REACH = 24;

interface Press {
  /** Only a finger's has a place: keys and screen readers press without one, or with a click count of zero. */
  nativeEvent: { pageX: number; pageY: number; detail?: number; timestamp?: number; timeStamp?: number };
}

let last = { x: 0, y: 0, at: -Infinity, control: null as unknown, name: '' };

/** A finger that bounces must not press what its first press has brought up, be it the same button with a new name. */
export function isSlip({ nativeEvent }: Press, control: unknown, name = ''): boolean {
  const { pageX: x, pageY: y, detail, timestamp, timeStamp } = nativeEvent;
  if (detail === 0) return false;
  const at = timestamp ?? timeStamp ?? 0;
  const isBounce = at - last.at < BOUNCE_MS && Math.hypot(x - last.x, y - last.y) < REACH;
  const isOther = control !== last.control || name !== last.name;
  last = isBounce && isOther ? { ...last, x, y, at } : { x, y, at, control, name };
  return isBounce && isOther;
}
