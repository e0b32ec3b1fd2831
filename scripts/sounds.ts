// Writes the app's sounds. Run it after changing one: npx tsx scripts/sounds.ts
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from './lib/run.mjs';

const FOLDER = join(ROOT, 'apps/pos/assets/sounds');
const SAMPLE_RATE = 22_050;

type Note = { hertz: number; at: number };

/** A struck bar: a quick attack, a long decay and an overtone that dies first. */
function chime({ hertz, at }: Note, time: number): number {
  const age = time - at;
  // Silent before its start, so that several notes can be added up over one time.
  if (age < 0) return 0;
  const phase = 2 * Math.PI * hertz * age;
  // The overtone has three times the pitch. With the decay of the next line it fades by exp(-15 *
  // age), the tone itself by exp(-6 * age).
  const tone = Math.sin(phase) + 0.3 * Math.exp(-9 * age) * Math.sin(3 * phase);
  // The level climbs from zero over the first 4 ms, since a sudden start would be heard as a
  // click.
  return 0.42 * Math.min(1, age / 0.004) * Math.exp(-6 * age) * tone;
}

/** A detent of a dial: one short knock. */
function click(hertz: number, time: number): number {
  return 0.35 * Math.exp(-260 * time) * Math.sin(2 * Math.PI * hertz * time);
}

/** 16-bit mono PCM. */
function wave(levelAt: (time: number) => number, seconds: number): Buffer {
  // Levels have to stay between -1 and 1: an Int16Array wraps larger values round instead of
  // clipping them.
  const samples = Int16Array.from(
    { length: seconds * SAMPLE_RATE },
    (_, index) => 0x7fff * levelAt(index / SAMPLE_RATE),
  );
  const header = Buffer.alloc(44);
  header.write('RIFF', 0);
  // Counts what follows these first 8 bytes: 0.04 seconds make 882 samples or 1764 bytes, so 1800
  // with the rest of the header.
  header.writeUInt32LE(36 + samples.byteLength, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(SAMPLE_RATE, 24);
  header.writeUInt32LE(2 * SAMPLE_RATE, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(samples.byteLength, 40);
  return Buffer.concat([header, Buffer.from(samples.buffer)]);
}

/**
 * The notes start at 0, 0.13 and 0.26 seconds and ring into one another.
 */
const ONLINE_ORDER = [784, 988, 1319].map((hertz, index) => ({ hertz, at: 0.13 * index }));

const onlineOrder = (time: number) => ONLINE_ORDER.reduce((level, note) => level + chime(note, time), 0);

mkdirSync(join(FOLDER, 'scrub'), { recursive: true });
writeFileSync(join(FOLDER, 'payment11.wav'), wave(onlineOrder, 1.2));
for (let slot = 1; slot <= 9; slot++) {
  // From 1250 Hz for the first slot to 3250 Hz for the ninth.
  const knock = (time: number) => click(1000 + 250 * slot, time);
  writeFileSync(join(FOLDER, `scrub/sound${slot}.wav`), wave(knock, 0.04));
}
