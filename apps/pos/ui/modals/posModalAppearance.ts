import { useTheme } from '../theme/useTheme';

export interface PosModalAppearance {
  borderRadius: number;
  borderWidth: number;
  backgroundColor: string;
  borderColor: string;
  boxShadow?: string;
  backdropColor: string;
}

const TRANSLUCENT = {
  dark: {
    borderRadius: 22,
    borderWidth: 1,
    backgroundColor: 'rgba(30,32,36,0.72)',
    borderColor: 'rgba(255,255,255,0.10)',
    backdropColor: 'rgba(0,0,0,0.18)',
  },
  light: {
    borderRadius: 22,
    borderWidth: 0,
    backgroundColor: 'rgba(244,245,248,0.82)',
    borderColor: 'rgba(0,0,0,0.10)',
    boxShadow: '0px 0px 0px 1px rgba(0,0,0,0.10)',
    backdropColor: 'rgba(0,0,0,0.10)',
  },
};

const OPAQUE = {
  dark: { ...TRANSLUCENT.dark, backgroundColor: 'rgb(30,32,36)' },
  light: { ...TRANSLUCENT.light, backgroundColor: 'rgb(244,245,248)' },
};

/** The look of every modal panel, for screens that draw their own frame. */
export function usePosModalAppearance({ opaque = false } = {}): PosModalAppearance {
  const { mode } = useTheme();
  return (opaque ? OPAQUE : TRANSLUCENT)[mode];
}
