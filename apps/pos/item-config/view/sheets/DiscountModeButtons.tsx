/*
 * Offers the discount modes as a row of round icon buttons that act as one radio group. The chosen
 * mode belongs to the parent: a press reports a mode through onChange, and the highlight moves
 * when value comes back changed. Theme mode and selection together decide how each disc is drawn.
 */
import { CoinsIcon } from 'phosphor-react-native/src/icons/Coins';
import { GiftIcon } from 'phosphor-react-native/src/icons/Gift';
import { LockIcon } from 'phosphor-react-native/src/icons/Lock';
import { PercentIcon } from 'phosphor-react-native/src/icons/Percent';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import type { DiscountMode } from '@/tabs/model/itemDiscount';
import { Touchable } from '@/ui/buttons/Touchable';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { lightColors } from '@/ui/theme/colors';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';

/**
 * The array order is the order on screen. The const assertion keeps each mode a literal, so it can
 * be passed to onChange without a cast.
 */
const MODES = [
  { mode: 'amount', label: 'Amount', Icon: CoinsIcon },
  { mode: 'percent', label: 'Percent', Icon: PercentIcon },
  { mode: 'fixed_price', label: 'Fixed price', Icon: LockIcon },
  { mode: 'foc', label: 'FOC', Icon: GiftIcon },
] as const;

/**
 * Used both as a style and as props of the glass surface, so the two kinds of disc match in size.
 * A radius of 25 is half of 50, which makes a circle.
 */
const DISC = { width: 50, height: 50, borderRadius: 25 };

function Disc({ chosen, children }: { chosen: boolean; children: ReactNode }) {
  const { colors, mode } = useTheme();
  const styles = useStyles();
  // Glass is kept for unchosen discs in dark mode. A chosen disc is filled in either mode, and an
  // unchosen one in light mode is flat with a border.
  if (chosen || mode === 'light') {
    return <View style={[layout.centered, DISC, chosen ? styles.chosen : styles.flat]}>{children}</View>;
  }
  return (
    <GlassSurface
      {...DISC}
      backgroundColor={colors.keypadKeyBackground}
      glassEffect={0.4}
      fitGradientToEllipse
    >
      <View style={[layout.fill, layout.centered]}>{children}</View>
    </GlassSurface>
  );
}

export function DiscountModeButtons({
  value,
  onChange,
}: {
  value: DiscountMode;
  onChange(mode: DiscountMode): void;
}) {
  const theme = useTheme();
  const styles = useStyles();
  // The chosen disc is filled with the primary text colour, so its icon needs the opposite shade:
  // white in light mode, and the light theme's icon colour in dark mode.
  const chosenInk = theme.mode === 'light' ? '#FFFFFF' : lightColors.iconColor;
  return (
    <View role="radiogroup" style={layout.row}>
      {MODES.map(({ mode, label, Icon }) => {
        // Pressing the chosen button still calls onChange, with the mode it already has.
        const chosen = mode === value;
        return (
          <Touchable
            key={mode}
            role="radio"
            aria-checked={chosen}
            onPress={() => onChange(mode)}
            style={styles.button}
          >
            <Disc chosen={chosen}>
              <Icon size={22} color={chosen ? chosenInk : theme.colors.iconColor} />
            </Disc>
            <Text
              size={13}
              weight="medium"
              color={chosen ? 'primaryText' : 'secondaryText'}
              numberOfLines={1}
              adjustsFontSizeToFit
            >
              {label}
            </Text>
          </Touchable>
        );
      })}
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  button: { width: 88, alignItems: 'center', gap: 6 },
  chosen: { backgroundColor: colors.primaryText },
  flat: { backgroundColor: colors.keypadKeyBackground, borderWidth: 1, borderColor: colors.elevatedBorder },
}));
