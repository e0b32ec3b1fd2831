import { registerRootComponent } from 'expo';
import { AppRegistry, LogBox } from 'react-native';
import { CustomerDisplay } from '@/order/view/customer-display/CustomerDisplay';
import { startSession } from '@/session/data/startSession';
import { App } from './App';
import { leaveFloorWhenSwitchedOff } from './shell/data/leaveFloorWhenSwitchedOff';

export function registerRoots(): void {
  // First of all, so that the session is restored while the fonts load and the first screen is made.
  startSession();
  leaveFloorWhenSwitchedOff();
  // The bars are translucent under edge-to-edge display anyway; older Android versions still need the setting.
  LogBox.ignoreLogs([/(statusBar|navigationBar)Translucent.*ignored/]);
  registerRootComponent(App);
  // The native module of the same name shows this root on a second screen.
  AppRegistry.registerComponent('KorvelCustomerDisplay', () => CustomerDisplay);
}
