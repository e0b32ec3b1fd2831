/*
 * Supplies the parts from which the printing screens build their lists: the frame, the tile, the
 * titles and the small icons. They keep no state. Whether a printer is connected or a section is
 * open comes in through props, and the colours come from the theme at each render.
 */
import type { Icon } from 'phosphor-react-native';
import { CaretDownIcon } from 'phosphor-react-native/src/icons/CaretDown';
import { PrinterIcon } from 'phosphor-react-native/src/icons/Printer';
import { Children, isValidElement, type ReactNode, type Ref } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { printingChoiceStyle, usePrintingTheme } from './printingTheme';
import { Hint } from './texts';

export const listStyles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14 },
  stack: { gap: 10 },
  tile: { width: 40, height: 40, borderRadius: 10 },
  titles: { flex: 1, gap: 3 },
});

/** Rows in one frame, with a line between each two. */
export function FramedList({ children, style, ...props }: ViewProps & { ref?: Ref<View> }) {
  // `toArray` drops null and false and gives each row a key, and the filter drops bare text, which
  // cannot stand directly in a View. Of `[A, false, B]`, B therefore has index 1 and gets the only
  // line. A component that renders nothing still counts as a row, so leave it out at the caller.
  const theme = usePrintingTheme();
  const divided = { borderTopWidth: 1, borderTopColor: theme.listDivider };
  return (
    <View {...props} style={[printingChoiceStyle(theme), { overflow: 'hidden' }, style]}>
      {Children.toArray(children)
        .filter(isValidElement)
        .map((row, index) => (
          <View key={row.key} style={index > 0 && divided}>
            {row}
          </View>
        ))}
    </View>
  );
}

export function PrinterTile({ connected = false }: { connected?: boolean }) {
  const theme = usePrintingTheme();
  const { colors } = useTheme();
  return (
    <View
      style={[
        layout.centered,
        listStyles.tile,
        { backgroundColor: connected ? theme.success : theme.iconSurface },
      ]}
    >
      <PrinterIcon size={20} color={connected ? '#FFFFFF' : colors.secondaryText} />
    </View>
  );
}

interface RowTitlesProps {
  title: string;
  detail: ReactNode;
  numberOfLines?: number;
}

/**
 * The limit holds for title and detail separately, so 1 allows two lines in all. Without it both
 * wrap freely.
 */
export function RowTitles({ title, detail, numberOfLines }: RowTitlesProps) {
  return (
    <View style={listStyles.titles}>
      <Text weight="medium" numberOfLines={numberOfLines}>
        {title}
      </Text>
      <Hint numberOfLines={numberOfLines}>{detail}</Hint>
    </View>
  );
}

/** Turns over while what it belongs to is open. */
export function Caret({ open, color }: { open: boolean; color?: string }) {
  const { colors } = useTheme();
  // While closed the style is `false`, which React Native ignores.
  return (
    <View style={open && { transform: [{ rotate: '180deg' }] }}>
      <CaretDownIcon size={16} color={color ?? colors.secondaryText} />
    </View>
  );
}

export function MutedIcon({ icon: Drawn, size = 18 }: { icon: Icon; size?: number }) {
  return <Drawn size={size} color={useTheme().colors.secondaryText} />;
}
