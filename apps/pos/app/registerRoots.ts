import { registerRootComponent } from 'expo';
import { LogBox } from 'react-native';
import { App } from './App';

export function registerRoots(): void {
  // The bars are translucent under edge-to-edge display anyway; older Android versions still need the setting.
  LogBox.ignoreLogs([/(statusBar|navigationBar)Translucent.*ignored/]);
  registerRootComponent(App);
}
