import { launchImageLibraryAsync } from 'expo-image-picker';

/** The file as it is, not compressed again. */
export type PickedImage = { base64: string | null };

/** Null when the user cancels. The app is in the background while the library is open. */
export async function pickImage(): Promise<PickedImage | null> {
  const { assets } = await launchImageLibraryAsync({ mediaTypes: ['images'], base64: true, quality: 1 });
  return assets && { base64: assets[0]?.base64 ?? null };
}
