/*
 * Shows the colour choices from broad to narrow: schemes that recolour many cards, then single
 * swatches for the selected card, with the follow-theme checkbox between the two kinds of swatch
 * table. The tab holds no state; every press calls back with the choice, and the new selection
 * returns through props.
 */
import { StyleSheet } from 'react-native';
import { chunk } from '@/lib/collections';
import { Touchable } from '@/ui/buttons/Touchable';
import { Checkbox } from '@/ui/inputs/Checkbox';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import type { ColorScheme } from '../../model/palettes/automaticColors';
import { ArrangeSection, OptionTrack } from './OptionTrack';
import { EasyMatchSwatches, SpectrumSwatches, type SwatchesProps } from './Swatches';

// Two of the labels are not their schemes' names.
const QUICK_THEMES: { value: ColorScheme; label: string }[] = [
  { value: 'easy', label: 'Easy to match' },
  { value: 'monochromatic', label: 'Monochromatic' },
  { value: 'gradient', label: 'Gradient' },
  { value: 'rainbow', label: 'Bauhaus' },
  { value: 'bauhaus', label: 'De Stijl' },
  { value: 'pastel', label: 'Pastels' },
];

const SPECTRUM_TITLES = { dark: 'Dark spectrum', light: 'Light spectrum' };

/**
 * The last scheme is left out on purpose, because the panel that extends these props keeps it
 * itself and does not take it from its owner.
 */
export interface ColorsTabProps extends SwatchesProps {
  onApplyAutomatic(scheme: ColorScheme): void;
  onFollowThemeChange(followTheme: boolean): void;
}

/**
 * Taking lastScheme out of the rest keeps it from being spread into the swatch components.
 */
export function ColorsTab({ lastScheme, ...props }: ColorsTabProps & { lastScheme: ColorScheme | null }) {
  const { followTheme, onApplyAutomatic, onFollowThemeChange, busy } = props;
  const { mode } = useTheme();
  // Six themes in lines of three make two tracks, and lastScheme can be highlighted in only one of
  // them. While the theme is followed, one spectrum is enough, since a swatch picked there shows
  // its counterpart in the other theme; otherwise both tables are offered, and each passes its own
  // mode after the spread.
  return (
    <>
      <ArrangeSection title="Quick theme">
        {chunk(QUICK_THEMES, 3).map((line) => (
          <OptionTrack
            key={line[0]?.value}
            rerolls
            options={line}
            selected={lastScheme}
            onSelect={onApplyAutomatic}
            disabled={busy}
          />
        ))}
      </ArrangeSection>
      <ArrangeSection title="Easy to match">
        <EasyMatchSwatches {...props} />
      </ArrangeSection>
      <Touchable
        role="checkbox"
        aria-checked={followTheme}
        disabled={busy}
        onPress={() => onFollowThemeChange(!followTheme)}
        style={[layout.row, styles.followTheme]}
      >
        <Checkbox selected={followTheme} />
        <Text>Use corresponding spectrum in light / dark mode</Text>
      </Touchable>
      {(followTheme ? [mode] : (['dark', 'light'] as const)).map((table) => (
        <ArrangeSection key={table} title={SPECTRUM_TITLES[table]}>
          <SpectrumSwatches {...props} mode={table} />
        </ArrangeSection>
      ))}
    </>
  );
}

const styles = StyleSheet.create({
  followTheme: { minHeight: 44, gap: 10 },
});
