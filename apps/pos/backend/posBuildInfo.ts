export interface BuildInfo {
  version: string;
  build: number;
}

export const posBuildInfo: BuildInfo = { version: '1.0.47', build: 47 };
