export interface Releasable {
  dispose(): void;
}

/** Frees a picture or path that the canvas may still be showing. On Android the garbage collector does. */
export function release(_drawing: Releasable): void {
  'worklet';
}

/** Gives a function that is handed each new drawing of a series, and releases the one before it. */
export function createSuccession() {
  return <Drawing extends Releasable | null>(next: Drawing): Drawing => {
    'worklet';
    return next;
  };
}
