import { exposeControls } from './controls';

/** The address of every sound started since the app did. */
export const soundsPlayed: string[] = [];

declare module './controls' {
  interface SimulatorControls {
    speaker: { played: string[] };
  }
}
exposeControls('speaker', { played: soundsPlayed });
