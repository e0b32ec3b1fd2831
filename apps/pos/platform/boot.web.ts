import '@expo/metro-runtime';
import './simulator/switchOn';
import './touches';
import { registerRoots } from '@/app/registerRoots';
import { whenOnlyTab } from './simulator/onlyTab';
import { mountSimulatorPanel } from './simulator/panel/mountSimulatorPanel';

whenOnlyTab(() => {
  registerRoots();
  mountSimulatorPanel();
});
