/*
 * Draws the top of a drawer: a row with a back button at the left, a centred title and an optional
 * slot at the right, then an optional strip below. The back button only calls `onDismiss`; the
 * drawer around it decides how to close. The two ends are positioned absolutely, so neither their
 * width nor their absence moves the title.
 */
import { CaretLeftIcon } from 'phosphor-react-native/src/icons/CaretLeft';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Touchable } from '../buttons/Touchable';
import { layout } from '../layout';
import { Text } from '../Text';
import { themedStyles } from '../theme/themedStyles';
import { useTheme } from '../theme/useTheme';

export interface DrawerHeaderProps {
  title: string;
  /**
   * Both the text beside the icon and the button's accessible name.
   */
  backLabel?: string;
  backIcon?: ReactNode;
  headerRight?: ReactNode;
  /** A strip under the header row; it takes the place of the row's border. */
  headerBottom?: ReactNode;
  /**
   * Left out, the strip is as high as its content.
   */
  headerBottomHeight?: number;
  headerRowHeight?: number;
  titleFontSize?: number;
  headerBorderColor?: string;
  headerLeadingDivider?: boolean;
}

/**
 * The row's height less this, halved, is the divider's top: (60 - 35) / 2 = 12.5 for the default
 * row. A row lower than 35 gives a negative top, and the divider then sticks out evenly above and
 * below.
 */
const DIVIDER_HEIGHT = 35;

export function DrawerHeader({
  title,
  backLabel = 'Back',
  backIcon,
  headerRight,
  headerBottom,
  headerBottomHeight,
  headerRowHeight = 60,
  titleFontSize = 15,
  headerBorderColor,
  headerLeadingDivider = false,
  onDismiss,
}: DrawerHeaderProps & { onDismiss(): void }) {
  const { colors } = useTheme();
  const styles = useStyles();
  // Put on the row only when there is no `headerBottom`, so `headerBorderColor` has no effect
  // beside a strip.
  const border = { borderBottomWidth: 1, borderBottomColor: headerBorderColor ?? colors.tabHeaderBorder };
  return (
    <>
      <View style={[layout.centered, styles.row, { height: headerRowHeight }, !headerBottom && border]}>
        {headerLeadingDivider && (
          <View style={[styles.divider, { top: (headerRowHeight - DIVIDER_HEIGHT) / 2 }]} />
        )}
        <Touchable
          aria-label={backLabel}
          activeOpacity={0.72}
          hitSlop={8}
          onPress={onDismiss}
          style={[styles.end, styles.back]}
        >
          {backIcon ?? <CaretLeftIcon size={18} color={colors.iconColor} />}
          <Text weight="medium">{backLabel}</Text>
        </Touchable>
        <Text role="heading" size={titleFontSize} weight="medium" align="center" numberOfLines={1}>
          {title}
        </Text>
        {!!headerRight && <View style={[styles.end, styles.right]}>{headerRight}</View>}
      </View>
      {!!headerBottom && <View style={{ height: headerBottomHeight }}>{headerBottom}</View>}
    </>
  );
}

/**
 * The row's padding of 68 holds the title clear of the ends. Each end starts 10 from the edge,
 * which leaves it 58 before it reaches the title's space; a longer back label or a wider right
 * slot needs more padding here.
 */
const useStyles = themedStyles(({ dark }) => ({
  row: { paddingHorizontal: 68 },
  end: { position: 'absolute', top: 0, bottom: 0, flexDirection: 'row', alignItems: 'center' },
  back: { left: 10, gap: 4 },
  right: { right: 10 },
  divider: {
    position: 'absolute',
    left: 0,
    width: 1,
    height: DIVIDER_HEIGHT,
    backgroundColor: dark ? 'rgba(255,255,255,0.05)' : 'rgba(0,0,0,0.05)',
    pointerEvents: 'none',
  },
}));
