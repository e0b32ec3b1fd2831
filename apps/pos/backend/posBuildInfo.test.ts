import { expect, it } from 'vitest';
import app from '../app.json';
import { posBuildInfo } from './posBuildInfo';

it('is the version that the app is built as', () => {
  const { version, android } = app.expo;
  expect(posBuildInfo).toEqual({ version, build: android.versionCode });
});
