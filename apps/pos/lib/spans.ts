/** A stretch of time, or of a line. */
export interface Span {
  start: number;
  end: number;
}

/** What the spans cover between them, in order, as spans that do not touch. */
export function mergedSpans(spans: Span[]): Span[] {
  const disjoint: Span[] = [];
  for (const span of spans.sort((a, b) => a.start - b.start)) {
    const last = disjoint.at(-1);
    if (last && span.start <= last.end) last.end = Math.max(last.end, span.end);
    else disjoint.push(span);
  }
  return disjoint;
}
