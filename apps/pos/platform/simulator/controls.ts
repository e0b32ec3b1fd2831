/**
 * What a hand can do to the simulated hardware, by part. The panel's buttons call these, and so do journeys,
 * through `window.korvelSimulator`. Each part adds its own entry to this interface where it is defined.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface SimulatorControls {}

declare global {
  var korvelSimulator: SimulatorControls;
}

export function exposeControls<Part extends keyof SimulatorControls>(
  part: Part,
  controls: SimulatorControls[Part],
) {
  globalThis.korvelSimulator = { ...globalThis.korvelSimulator, [part]: controls };
}
