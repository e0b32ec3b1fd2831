export interface BuildSettings {
  backendUrl: string;
  backendKey: string;
  webApiOrigin: string;
}

// Expo writes these three into the bundle when it is built.
declare const process: { env: Record<string, string | undefined> };

export function buildSettings(): BuildSettings {
  return {
    backendUrl: process.env.EXPO_PUBLIC_SUPABASE_URL ?? '',
    backendKey: process.env.EXPO_PUBLIC_SUPABASE_ANON_KEY ?? '',
    webApiOrigin: process.env.EXPO_PUBLIC_WEB_API_ORIGIN ?? '',
  };
}
