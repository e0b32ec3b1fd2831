import AsyncStorage from '@react-native-async-storage/async-storage';

export interface TextStorage {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}

/** Device settings, drafts and small caches. In the browser this is `localStorage`. See also `largeValues`. */
export const keyValue: TextStorage = AsyncStorage;
