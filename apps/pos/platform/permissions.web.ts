import type { Permission } from './permissions';
import { savedStore } from './simulator/savedStore';
import { askAsSystem } from './simulator/systemPrompt';

// From Android 12 on, both Bluetooth permissions are one choice, "Nearby devices", and location is not needed.
const nearbyDevicesAllowed = savedStore('nearby-devices', false);

export const androidApiLevel = (): number => 34;

export async function hasPermission(_permission: Permission): Promise<boolean> {
  return nearbyDevicesAllowed.get();
}

export async function requestPermission(_permission: Permission): Promise<boolean> {
  const text = 'Allow Korvel to find and connect to nearby devices?';
  nearbyDevicesAllowed.set(await askAsSystem({ text, accept: 'Allow', decline: 'Don’t allow' }));
  return nearbyDevicesAllowed.get();
}
