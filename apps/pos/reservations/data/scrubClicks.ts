import { isAppBackgrounded } from '@/platform/appState';
import type { LoadSound } from '@/platform/audio';
import { createSoundPool } from '@/platform/soundPool';

/** A later click would no longer match what the finger does. */
const LATEST_MS = 80;
const SHORTEST_GAP_MS = 40;

const WARNINGS = {
  loaded: 'Could not prepare scrub sounds',
  rewound: 'Could not rewind scrub sound',
  played: 'Could not play scrub sound',
};

export type ScrubClicks = ReturnType<typeof createScrubClicks>;

/** Clicks for the ticks that the UI thread posts while the timeline is scrubbed. */
export function createScrubClicks(load: () => ReturnType<LoadSound>, players: number) {
  const pool = createSoundPool(load, players, (step, error) => console.warn(WARNINGS[step], error));
  let lastSequence = 0;
  let lastClickAt = -Infinity;

  function play(eventTime: number, sequence: number) {
    const now = Date.now();
    if (isAppBackgrounded() || sequence <= lastSequence || now - eventTime > LATEST_MS) return;
    lastSequence = sequence;
    // Either way, so that a clock set back does not silence the clicks.
    if (Math.abs(now - lastClickAt) >= SHORTEST_GAP_MS && pool.play()) lastClickAt = now;
  }

  return { play, dispose: pool.dispose };
}
