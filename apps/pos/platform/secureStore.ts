import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import type { TextStorage } from './keyValue';

/** Encrypted with a key from the Android Keystore. */
export const secureStore: TextStorage = {
  getItem: (key) => getItemAsync(key),
  setItem: (key, value) => setItemAsync(key, value),
  removeItem: (key) => deleteItemAsync(key),
};
