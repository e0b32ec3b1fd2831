import app from '../app.json' with { type: 'json' };

const { version, android } = app.expo;

export const posBuildInfo = { version, build: android.versionCode };
