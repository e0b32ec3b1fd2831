/*
 * Plays pauses and resumes against the real store in exact interleavings, and checks which states
 * its subscribers see. Two work queues stand in for the threads: a step either queues a report or
 * drains one of them.
 */
import { expect, it, vi } from 'vitest';
import { appStateSource } from './appStateSource.ts';

type Work = () => void;

/** Android's main thread and the script's, each with the work that waits for it. */
const tablet = vi.hoisted(() => {
  const main: Work[] = [];
  const script: Work[] = [];
  const listeners: ((state: string) => void)[] = [];
  const AppState = {
    currentState: 'active',
    addEventListener: (_: string, listener: (state: string) => void) => listeners.push(listener),
  };
  // The state changes when the script gets to this work, not when Android reports it.
  const report = (state: string) => () =>
    void script.push(() => {
      AppState.currentState = state;
      for (const listener of listeners) listener(state);
    });
  const goOn = (thread: Work[]) => async () => {
    // `splice(0)` empties the queue first, so work added meanwhile waits for that thread's next
    // step.
    for (const work of thread.splice(0)) {
      work();
      // What it has promised comes before the next.
      await new Promise(setImmediate);
    }
  };
  return {
    AppState,
    // Resolving takes a drain of `main` and then one of `script`.
    runOnUIAsync: () => new Promise<void>((resolve) => main.push(() => script.push(resolve))),
    steps: { pause: report('background'), resume: report('active'), main: goOn(main), script: goOn(script) },
  };
});
vi.mock('react-native', () => ({ AppState: tablet.AppState }));
vi.mock('react-native-worklets', () => ({ runOnUIAsync: tablet.runOnUIAsync }));

// In the last case `main` has queued the resolve ahead of the resume, so `background` is stored
// before the state turns active. In the first the resume is ahead, and the late read finds
// `active`.
it.each<[string, (keyof typeof tablet.steps)[], string[]]>([
  ['ignores a pause that ends within its turn', ['pause', 'script', 'resume', 'main', 'script'], []],
  ['ignores it while the script is busy', ['pause', 'resume', 'script', 'main', 'script'], []],
  ['reports at once that staff have left', ['pause', 'script', 'main', 'script'], ['background']],
  [
    'reports it before their return if Android froze the app',
    ['pause', 'script', 'main', 'resume', 'script'],
    ['background', 'active'],
  ],
])('%s', async (_, steps, expected) => {
  const reported: string[] = [];
  const stop = appStateSource.subscribe(() => reported.push(appStateSource.get()));
  for (const step of steps) await tablet.steps[step]();
  expect(reported).toEqual(expected);
  stop();
  // The store is shared by all cases, so each one leaves it active for the next.
  tablet.steps.resume();
  await tablet.steps.script();
});
