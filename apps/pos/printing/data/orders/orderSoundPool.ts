import { createTimer, type Timer } from '@/lib/timer';
import type { LoadSound, SoundPlayer } from '@/platform/audio';

/** So many orders can sound at once; a further one is silent. */
const VOICES = 4;
const MIN_PLAY_MS = 500;
const FINISH_GRACE_MS = 150;

type Voice = { player: SoundPlayer; state: 'ready' | 'playing' | 'rewinding'; overdue: Timer };

export type OrderSoundPool = ReturnType<typeof createOrderSoundPool>;

/** Players that stand loaded and rewound, so that an order sounds the moment it is claimed. */
export function createOrderSoundPool(load: () => ReturnType<LoadSound>, onError: (message: string) => void) {
  const voices: Voice[] = [];
  let disposed = false;

  function report(failed: 'loaded' | 'rewound' | 'played') {
    if (!disposed) onError(`Online order sound could not be ${failed}. Printing continues normally.`);
  }

  async function rewind(voice: Voice) {
    if (disposed || voice.state === 'rewinding') return;
    voice.overdue.cancel();
    voice.state = 'rewinding';
    try {
      await voice.player.rewind();
      voice.state = 'ready';
    } catch {
      report('rewound');
    }
  }

  function play() {
    const voice = voices.find(({ state, player }) => state === 'ready' && player.isLoaded());
    if (!voice) return;
    try {
      voice.player.play();
      voice.state = 'playing';
      // In case the player never says that it has finished.
      voice.overdue.start(Math.max(MIN_PLAY_MS, voice.player.durationMs() + FINISH_GRACE_MS), () =>
        rewind(voice),
      );
    } catch {
      report('played');
    }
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
    while (!disposed && voices.length < VOICES) {
      const voice: Voice = {
        player: createPlayer(() => rewind(voice)),
        state: 'ready',
        overdue: createTimer(),
      };
      voices.push(voice);
    }
  }

  fill().catch(() => {
    report('loaded');
    dispose();
  });
  return { play, dispose };
}
