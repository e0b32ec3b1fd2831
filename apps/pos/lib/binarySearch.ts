/** The last index below `length` that passes a test which, once it fails, fails to the end. 0 when none does. */
export function lastIndexWhere(length: number, passes: (index: number) => boolean): number {
  'worklet';
  let low = 0;
  let high = length - 1;
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (passes(middle)) low = middle;
    else high = middle - 1;
  }
  return low;
}
