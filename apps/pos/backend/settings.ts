import { buildSettings } from '@/platform/buildSettings';

const address = (setting: string) => setting.trim().replace(/\/$/, '');

export const backendUrl = (): string => address(buildSettings().backendUrl);
export const backendKey = (): string => buildSettings().backendKey.trim();
export const webApiOrigin = (): string => address(buildSettings().webApiOrigin);

export function requireSetting(value: string, name: string): string {
  if (value) return value;
  throw new Error(
    `${name} is missing. Copy apps/pos/.env.example to .env.production.local and add the backend configuration.`,
  );
}
