export const spectrumGroups = ['Reds', 'Yellows', 'Greens', 'Blues', 'Grays'] as const;

export type SpectrumGroup = (typeof spectrumGroups)[number];
export type PaletteMode = 'dark' | 'light';
export type Swatch = { group: SpectrumGroup; shade: number };

/** The swatch that a card's colour came from, kept so that the colour can follow the theme. */
export type SpectrumSelection = Swatch & { mode: PaletteMode };

// biome-ignore format: laid out in the rows of five that the colour picker offers
export const spectrumPalettes: Record<PaletteMode, Record<SpectrumGroup, readonly string[]>> = {
  dark: {
    Reds: [
      '#D81B22', '#870005', '#7A1F00', '#530003', '#3C0002',
      '#FF4300', '#AC4800', '#5A2500', '#5C1700', '#320D00',
      '#870005', '#EF6E73',
    ],
    Yellows: [
      '#FF7A27', '#FFC600', '#B89C39', '#685820', '#683816',
    ],
    Greens: [
      '#268905', '#06B03A', '#047E29', '#024917', '#0A2900',
      '#07E585', '#0ADF4B', '#05A05C', '#026D3F', '#014628',
    ],
    Blues: [
      '#0364FF', '#0026FF', '#0043AE', '#002A6D', '#09134D',
      '#88AFFF', '#2D70DC', '#5D86C9', '#466495', '#1D223E',
      '#0043AE', '#73A8FF',
    ],
    Grays: [
      '#363F4E', '#1D223E', '#141C2C', '#091322', '#060D18',
      '#25272C', '#26354B', '#F3EFE6',
    ],
  },
  light: {
    Reds: [
      '#D81B22', '#FF2931', '#EF6E73', '#E19D9F', '#EACBCC',
      '#FF4300', '#FF7A27', '#EA9678', '#FFBEA7', '#DFC3B9',
      '#870005', '#EF6E73',
    ],
    Yellows: [
      '#FF9F21', '#FFC600', '#E7BC4F', '#FFCD6F', '#E9D0A9',
    ],
    Greens: [
      '#268905', '#51B132', '#78CC5C', '#96DC7F', '#B2D7A5',
      '#06B03A', '#22C153', '#56D57D', '#88DFA2', '#95D2A7',
    ],
    Blues: [
      '#0364FF', '#4089FF', '#73A8FF', '#96B7ED', '#B6C5DD',
      '#0026FF', '#4C67FF', '#8799FF', '#A0ABE7', '#C5C9E0',
      '#0043AE', '#73A8FF',
    ],
    Grays: [
      '#363F4E', '#5B687E', '#8A96A9', '#9EA9BD', '#C0CCDF',
      '#F3EFE6', '#E7E4DE', '#060D18',
    ],
  },
};

// biome-ignore format: laid out in the rows of seven that the colour picker offers
export const easyMatchPalette: readonly string[] = [
  '#0039A2', '#0059FF', '#4D8BFF', '#394B6C', '#657385', '#AFBAC9', '#1A1A1A',
  '#4D1D23', '#D5011A', '#FF9F21', '#6C4839', '#856E65', '#C9B4AF', '#4F4F4F',
  '#1B452A', '#1C9D5E', '#34D05E', '#36A8A2', '#658574', '#AFC9B4', '#AEAEAE',
];

export const pastelPalette: readonly string[] = [
  '#D8CDF0',
  '#C7DDF4',
  '#C9E8D9',
  '#F5D5BF',
  '#EDC9D5',
  '#F2E5B8',
];

/** The two quiet backgrounds. In the light theme they mean no colour at all. */
export const NEUTRAL_SWATCHES: readonly [Swatch, Swatch] = [
  { group: 'Grays', shade: 5 },
  { group: 'Grays', shade: 6 },
];

export function isPastelColor(color: string | null | undefined): boolean {
  return pastelPalette.includes(color?.toUpperCase() ?? '');
}

export function swatchHex({ group, shade }: Swatch, mode: PaletteMode): string | null {
  return spectrumPalettes[mode][group][shade] ?? null;
}

/** The colour that a card shows for a swatch; null is the default background. */
export function swatchCardColor(swatch: Swatch, mode: PaletteMode): string | null {
  const neutral = NEUTRAL_SWATCHES.some(
    ({ group, shade }) => group === swatch.group && shade === swatch.shade,
  );
  return neutral && mode === 'light' ? null : swatchHex(swatch, mode);
}
