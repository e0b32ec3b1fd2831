export interface Releasable {
  dispose(): void;
}

/** Two frames on, the canvas has drawn whatever was scheduled while it still held the drawing. */
export function release(drawing: Releasable): void {
  requestAnimationFrame(() => requestAnimationFrame(() => drawing.dispose()));
}

export function createSuccession() {
  let current: Releasable | null = null;
  return <Drawing extends Releasable | null>(next: Drawing): Drawing => {
    if (current) release(current);
    current = next;
    return next;
  };
}
