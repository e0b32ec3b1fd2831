import { phoneLine } from './callerIdBox';
import { customerDisplay } from './customerDisplay';
import { printerControls } from './printers/printerControls';
import { soundsPlayed } from './speaker';
import { tablet } from './tablet';
import './updates/scriptUpdates';
import { updates } from './updates/updateControls';

/**
 * What a hand can do to the simulated hardware, by part. The panel's buttons call these, and so do journeys, through
 * `window.korvelSimulator`.
 */
const controls = {
  phoneLine,
  customerDisplay,
  printers: printerControls,
  speaker: { played: soundsPlayed },
  tablet,
  updates,
};

declare global {
  var korvelSimulator: typeof controls;
}

// Modules otherwise run at their first use; hardware is there from the start, whether or not the app has asked for it.
globalThis.korvelSimulator = controls;
