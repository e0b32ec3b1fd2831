import '@expo/metro-runtime';
import { registerRoots } from '@/app/registerRoots';
import { whenOnlyTab } from './simulator/onlyTab';
import { mountSimulatorPanel } from './simulator/panel/mountSimulatorPanel';

whenOnlyTab(() => {
  registerRoots();
  mountSimulatorPanel();
});
