import { registerRootComponent } from 'expo';
import { App } from './App';

export function registerRoots(): void {
  registerRootComponent(App);
}
