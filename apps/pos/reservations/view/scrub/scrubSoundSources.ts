import sound1 from '@/assets/sounds/scrub/sound1.wav';
import sound2 from '@/assets/sounds/scrub/sound2.wav';
import sound3 from '@/assets/sounds/scrub/sound3.wav';
import sound4 from '@/assets/sounds/scrub/sound4.wav';
import sound5 from '@/assets/sounds/scrub/sound5.wav';
import sound6 from '@/assets/sounds/scrub/sound6.wav';
import sound7 from '@/assets/sounds/scrub/sound7.wav';
import sound8 from '@/assets/sounds/scrub/sound8.wav';
import sound9 from '@/assets/sounds/scrub/sound9.wav';

/** By slot, from the lowest click to the highest. Slot 0, like any without a file, is silence. */
export const scrubSoundSources: readonly (number | undefined)[] = [
  undefined,
  sound1,
  sound2,
  sound3,
  sound4,
  sound5,
  sound6,
  sound7,
  sound8,
  sound9,
];
