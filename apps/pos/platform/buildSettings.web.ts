import type { BuildSettings } from './buildSettings';

const resolve = (address: string | undefined) => (address ? new URL(address, location.origin).href : '');

/** Addresses may be relative to the page, so that one build serves a local backend on any port. */
export function buildSettings(): BuildSettings {
  return {
    backendUrl: resolve(process.env.EXPO_PUBLIC_SUPABASE_URL),
    backendKey: process.env.EXPO_PUBLIC_SUPABASE_ANON_KEY ?? '',
    webApiOrigin: resolve(process.env.EXPO_PUBLIC_WEB_API_ORIGIN),
  };
}
