/*
 * Offers the border shade for all cards and the bevel for the selected one, as far as they apply
 * to the current theme. The border choice appears only in light mode, and there a pastel card has
 * no bevel choice.
 */
import { useTheme } from '@/ui/theme/useTheme';
import type { LightBorder } from '../../model/palettes/paletteSettings';
import { isPastelColor } from '../../model/palettes/spectrum';
import { ArrangeSection, OptionTrack } from './OptionTrack';

/**
 * One fixed decimal keeps the labels alike: 0 reads "0.0" and 1 reads "1.0".
 */
const bevelOptions = (values: number[]) => values.map((value) => ({ value, label: value.toFixed(1) }));

/**
 * Keyed by theme mode. The ranges share only 0.6, so a value from one theme mostly has no option
 * in the other.
 */
const BEVELS = {
  dark: bevelOptions([0, 0.1, 0.2, 0.3, 0.4, 0.5, 0.6]),
  light: bevelOptions([0.6, 0.7, 0.8, 0.9, 1]),
};
const BORDERS = [
  { value: 'dark', label: 'Dark border' },
  { value: 'light', label: 'Light border' },
] as const;

export interface EffectsTabProps {
  lightBorder: LightBorder;
  selectedBevel: number | null;
  selectedColor: string | null;
  onLightBorderSelect(border: LightBorder): void;
  onBevelSelect(bevel: number): void;
  busy: boolean;
}

export function EffectsTab({
  lightBorder,
  selectedBevel,
  selectedColor,
  onLightBorderSelect,
  onBevelSelect,
  busy,
}: EffectsTabProps) {
  const { mode } = useTheme();
  // A null colour is not a pastel, so a light card with the default background still gets the
  // bevel track.
  return (
    <>
      {mode === 'light' && (
        <ArrangeSection title="Border · all cards">
          <OptionTrack
            options={BORDERS}
            selected={lightBorder}
            onSelect={onLightBorderSelect}
            describe={(label) => `${label} for all cards in light mode`}
            disabled={busy}
          />
        </ArrangeSection>
      )}
      {(mode === 'dark' || !isPastelColor(selectedColor)) && (
        <ArrangeSection title="BEVEL">
          <OptionTrack
            options={BEVELS[mode]}
            selected={selectedBevel}
            onSelect={onBevelSelect}
            describe={(label) => `Use bevel ${label}`}
          />
        </ArrangeSection>
      )}
    </>
  );
}
