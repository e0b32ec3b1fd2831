/*
 * Lays out the strip above a picker: a row of set height with a hairline under it, which spreads
 * its children to both ends. Text links can go into it as they are, or the dated variant fills it
 * with one link and a title. That variant hands its `large` flag to the row and picks its own text
 * sizes to match.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Touchable, type TouchableProps } from '../buttons/Touchable';
import { layout } from '../layout';
import { Text } from '../Text';
import { textScale } from '../textScale';
import { themedStyles } from '../theme/themedStyles';

export function PickerHeader({ large = false, children }: { large?: boolean; children: ReactNode }) {
  const styles = useStyles();
  return <View style={[layout.row, styles.header, large && styles.large]}>{children}</View>;
}

/**
 * The caller's props are spread last, so they can replace the hit slop and pressed opacity set
 * here.
 */
export function PickerLink({ size = 14, children, ...link }: TouchableProps & { size?: number }) {
  return (
    <Touchable hitSlop={10} activeOpacity={0.65} {...link}>
      <Text size={size} weight="medium" color="textLink">
        {children}
      </Text>
    </Touchable>
  );
}

interface DateHeaderProps {
  title: string;
  large?: boolean;
  link: { label: string; onPress(): void; disabled?: boolean };
}

/** A link at the left, and the title kept central by an empty slot as wide at the right. */
export function DateHeader({ title, large = false, link }: DateHeaderProps) {
  // The link and the empty view share this width, which keeps the title central. It follows the
  // text scale: at 1.5, a small header reserves 72 units on each side.
  const slot = { width: (large ? 64 : 48) * textScale() };
  return (
    <PickerHeader large={large}>
      <PickerLink size={large ? 17 : 14} disabled={link.disabled} onPress={link.onPress} style={slot}>
        {link.label}
      </PickerLink>
      <Text
        role="heading"
        size={large ? 20 : 15}
        weight="medium"
        align="center"
        numberOfLines={1}
        style={layout.fill}
      >
        {title}
      </Text>
      <View style={slot} />
    </PickerHeader>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  header: {
    height: 45,
    paddingHorizontal: 14,
    justifyContent: 'space-between',
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.subtleBorder,
  },
  large: { height: 60, paddingHorizontal: 22, gap: 12 },
}));
