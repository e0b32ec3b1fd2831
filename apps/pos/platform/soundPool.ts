import { createTimer, type Timer } from '@/lib/timer';
import type { LoadSound, SoundPlayer } from './audio';

const MIN_PLAY_MS = 500;
const FINISH_GRACE_MS = 150;

type Voice = { player: SoundPlayer; state: 'ready' | 'playing' | 'rewinding'; overdue: Timer };

type FailedStep = 'loaded' | 'rewound' | 'played';

/** Players that stand loaded and rewound, so that a sound starts at once. At most `size` sound together. */
export function createSoundPool(
  load: () => ReturnType<LoadSound>,
  size: number,
  onFailure: (step: FailedStep, error: unknown) => void,
) {
  const voices: Voice[] = [];
  let disposed = false;

  function report(step: FailedStep, error: unknown) {
    if (!disposed) onFailure(step, error);
  }

  async function rewind(voice: Voice) {
    if (disposed || voice.state === 'rewinding') return;
    voice.overdue.cancel();
    voice.state = 'rewinding';
    try {
      await voice.player.rewind();
      voice.state = 'ready';
    } catch (error) {
      report('rewound', error);
    }
  }

  /** Answers whether a sound started. */
  function play(): boolean {
    const voice = voices.find(({ state, player }) => state === 'ready' && player.isLoaded());
    if (!voice) return false;
    try {
      voice.player.play();
      voice.state = 'playing';
      // In case the player never says that it has finished.
      voice.overdue.start(Math.max(MIN_PLAY_MS, voice.player.durationMs() + FINISH_GRACE_MS), () =>
        rewind(voice),
      );
    } catch (error) {
      report('played', error);
    }
    return voice.state === 'playing';
  }

  function dispose() {
    disposed = true;
    for (const { overdue, player } of voices.splice(0)) {
      overdue.cancel();
      player.release();
    }
  }

  async function fill() {
    const createPlayer = await load();
    while (!disposed && voices.length < size) {
      const voice: Voice = {
        player: createPlayer(() => rewind(voice)),
        state: 'ready',
        overdue: createTimer(),
      };
      voices.push(voice);
    }
  }

  fill().catch((error: unknown) => {
    report('loaded', error);
    dispose();
  });
  return { play, dispose };
}
