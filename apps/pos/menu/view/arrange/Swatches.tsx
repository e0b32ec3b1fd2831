import { CheckIcon } from 'phosphor-react-native/src/icons/Check';
import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { StyleSheet, View } from 'react-native';
import { chunk } from '@/lib/collections';
import { Touchable } from '@/ui/buttons/Touchable';
import { FULLY_ROUNDED, layout } from '@/ui/layout';
import { SmallText } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { withAlpha } from '@/ui/theme/withAlpha';
import { textColorsForBackground } from '../../model/itemCardView';
import {
  easyMatchPalette,
  type PaletteMode,
  type SpectrumSelection,
  spectrumGroups,
  spectrumPalettes,
} from '../../model/palettes/spectrum';

const EASY_PER_ROW = 7;
const SHADES_PER_ROW = 5;

export interface SwatchesProps {
  selectedColor: string | null;
  selectedSpectrum: SpectrumSelection | undefined;
  followTheme: boolean;
  onColorSelect(color: string, selection?: SpectrumSelection): void;
  busy: boolean;
}

interface SwatchProps {
  color: string;
  shape: 'circle' | 'square';
  selected: boolean;
  onPress(): void;
  disabled: boolean;
}

function Swatch({ color, shape, selected, ...press }: SwatchProps) {
  const isDark = useTheme().mode === 'dark';
  const backgroundColor = isDark ? withAlpha(color, 0.9) : color;
  const Mark = shape === 'circle' ? CheckIcon : CheckCircleIcon;
  return (
    <Touchable
      {...press}
      aria-label={`Use colour ${color}`}
      aria-selected={selected}
      style={[layout.centered, styles.target]}
    >
      <View style={[layout.centered, styles[shape], { backgroundColor }, isDark && styles.rim]}>
        {selected && (
          <Mark
            size={shape === 'circle' ? 16 : 22}
            weight="bold"
            color={textColorsForBackground(color).primary}
          />
        )}
        {selected && shape === 'circle' && <View style={[styles.ring, { borderColor: color }]} />}
      </View>
    </Touchable>
  );
}

export function EasyMatchSwatches({ selectedColor, selectedSpectrum, onColorSelect, busy }: SwatchesProps) {
  return chunk(easyMatchPalette, EASY_PER_ROW).map((row) => (
    <View key={row.join()} style={styles.row}>
      {row.map((color) => (
        <Swatch
          key={color}
          shape="circle"
          color={color}
          selected={!selectedSpectrum && selectedColor?.toUpperCase() === color}
          onPress={() => onColorSelect(color)}
          disabled={busy}
        />
      ))}
    </View>
  ));
}

export function SpectrumSwatches({ mode, ...props }: SwatchesProps & { mode: PaletteMode }) {
  const { selectedColor, selectedSpectrum: chosen, followTheme, onColorSelect, busy } = props;
  const isChosenTable = followTheme || chosen?.mode === mode;

  return spectrumGroups.map((group) => {
    const shades = spectrumPalettes[mode][group].map((color, shade) => ({ color, shade }));
    // What is left after the last whole row belongs to the automatic schemes.
    const rows = chunk(shades, SHADES_PER_ROW).filter((row) => row.length === SHADES_PER_ROW);
    return (
      <View key={group} style={styles.group}>
        <SmallText>{group}</SmallText>
        {rows.map((row) => (
          <View key={row[0]?.shade} style={styles.row}>
            {row.map(({ color, shade }) => (
              <Swatch
                key={shade}
                shape="square"
                color={color}
                selected={
                  isChosenTable &&
                  chosen?.group === group &&
                  chosen.shade === shade &&
                  selectedColor?.toUpperCase() === color
                }
                onPress={() => onColorSelect(color, { mode, group, shade })}
                disabled={busy}
              />
            ))}
          </View>
        ))}
      </View>
    );
  });
}

const styles = StyleSheet.create({
  group: { gap: 7 },
  row: { flexDirection: 'row', gap: 7 },
  target: { flex: 1, minHeight: 40 },
  circle: { width: 30, height: 30, borderRadius: FULLY_ROUNDED },
  // The darkest colours would vanish into the dark drawer.
  rim: { boxShadow: 'inset 0 0 0 1px rgba(255, 255, 255, 0.12)' },
  ring: { position: 'absolute', inset: -4, borderWidth: 2, borderRadius: FULLY_ROUNDED },
  square: { alignSelf: 'stretch', aspectRatio: 1, borderRadius: 11 },
});
