import '@expo/metro-runtime';
import './simulator/switchOn';
import './touches';
import { registerRoots } from '@/app/registerRoots';
import { whenOnlyTab } from './simulator/onlyTab';
import { mountSimulatorPanel } from './simulator/panel/mountSimulatorPanel';

const PANEL_DELAY_MS = 200;

whenOnlyTab(() => {
  registerRoots();
  // The panel is no part of the app, whose start goes first.
  setTimeout(mountSimulatorPanel, PANEL_DELAY_MS);
});
