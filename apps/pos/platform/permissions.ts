import { PermissionsAndroid, Platform } from 'react-native';

export type Permission = 'BLUETOOTH_CONNECT' | 'BLUETOOTH_SCAN' | 'ACCESS_FINE_LOCATION';

export const androidApiLevel = (): number => Number(Platform.Version);

export function hasPermission(permission: Permission): Promise<boolean> {
  return PermissionsAndroid.check(`android.permission.${permission}`);
}

/** Shows Android's dialog, and answers whether the permission was granted. */
export async function requestPermission(permission: Permission): Promise<boolean> {
  return (await PermissionsAndroid.request(`android.permission.${permission}`)) === 'granted';
}
