/** Numbers, taken lowest score first. Among equal scores the order is fixed, and so are the routes found. */
export function createMinHeap() {
  // A binary heap in two parallel arrays: the children of `index` sit at 2 * index + 1 and + 2,
  // and neither scores below its parent.
  const values: number[] = [];
  const scores: number[] = [];
  const scoreAt = (index: number) => scores[index] ?? Infinity;

  function put(index: number, value: number, score: number) {
    values[index] = value;
    scores[index] = score;
  }

  const move = (from: number, to: number) => put(to, values[from] ?? 0, scoreAt(from));

  return {
    add(value: number, score: number): void {
      let index = values.length;
      // Larger parents slide down until the new score fits; an equal parent stays above.
      while (index > 0 && scoreAt((index - 1) >> 1) > score) {
        move((index - 1) >> 1, index);
        index = (index - 1) >> 1;
      }
      put(index, value, score);
    },
    take(): number | undefined {
      const lowest = values[0];
      // The last entry leaves its place and sinks from the root. An empty heap gives undefined.
      const last = values.pop() ?? 0;
      const score = scores.pop() ?? 0;
      if (values.length === 0) return lowest;
      let index = 0;
      for (let left = 1; left < values.length; left = 2 * index + 1) {
        // A missing right child scores Infinity, so it is not chosen.
        const child = scoreAt(left + 1) < scoreAt(left) ? left + 1 : left;
        if (scoreAt(child) >= score) break;
        move(child, index);
        index = child;
      }
      put(index, last, score);
      return lowest;
    },
  };
}
