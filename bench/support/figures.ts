import { appendFileSync, mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const FIGURES_FILE = join(dirname(fileURLToPath(import.meta.url)), '../../.build/figures.jsonl');

export interface Figure {
  area: string;
  name: string;
  measured: number;
  /** The most that is acceptable. A figure without one is shown for comparison. */
  budget?: number;
  unit: 'ms' | '×' | 'renders' | 'MB' | 'count';
}

/** Gives the function that adds an area's rows to the table of `npm run bench`. A miss never fails anything. */
export function figuresOf(area: string) {
  return (name: string, measured: number, limit: Pick<Figure, 'budget' | 'unit'>): void => {
    mkdirSync(dirname(FIGURES_FILE), { recursive: true });
    appendFileSync(FIGURES_FILE, `${JSON.stringify({ area, name, measured, ...limit } satisfies Figure)}\n`);
  };
}

export function percentile(samples: number[], percent: number): number {
  const sorted = [...samples].sort((a, b) => a - b);
  return sorted[Math.max(0, Math.ceil((sorted.length * percent) / 100) - 1)] ?? Number.NaN;
}

export const median = (samples: number[]) => percentile(samples, 50);

/** The median time of some work in milliseconds, once the engine has warmed to it. */
export async function medianMs(work: (run: number) => unknown, { runs = 15, warmUps = 3 } = {}) {
  const samples: number[] = [];
  for (let run = 0; run < warmUps + runs; run++) {
    const start = performance.now();
    await work(run);
    samples.push(performance.now() - start);
  }
  return median(samples.slice(warmUps));
}
