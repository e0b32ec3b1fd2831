/*
 * Holds the building blocks shared by the sections of the details panel: a titled block, a
 * wrapping grid of labelled fields, muted text and a link with an arrow. They draw what they are
 * given and keep no state, so the layout of the sections can be changed in one place.
 */
import { ArrowRightIcon } from 'phosphor-react-native/src/icons/ArrowRight';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { NO_VALUE } from '../../model/transactionText';

interface SectionProps {
  title?: string;
  /** At the right of the title. */
  action?: ReactNode;
  children: ReactNode;
}

/**
 * The action is part of the heading row, so it is dropped when there is no title.
 */
export function Section({ title, action, children }: SectionProps) {
  const styles = useStyles();
  return (
    <View style={styles.section}>
      {!!title && (
        <View style={[layout.row, styles.heading]}>
          <Text role="heading" selectable size={16} weight="semibold">
            {title}
          </Text>
          {action}
        </View>
      )}
      {children}
    </View>
  );
}

/**
 * Expects Field children, whose widths are percentages of this row.
 */
export function Fields({ children }: { children: ReactNode }) {
  return <View style={useStyles().fields}>{children}</View>;
}

interface FieldProps {
  label: string;
  fullWidth?: boolean;
  /** A text, or a control to show in its place. */
  children: ReactNode;
}

export function Field({ label, fullWidth = false, children }: FieldProps) {
  const styles = useStyles();
  // Empty values count as text, so that the placeholder takes their place. Anything else that is
  // not a string is shown bare and must be an element: React Native allows text only inside Text,
  // so turn a number into a string first.
  const isText = !children || typeof children === 'string';
  return (
    <View style={[styles.field, fullWidth && styles.fullWidth]}>
      <Text size={12} weight="medium" color="secondaryText">
        {label}
      </Text>
      {isText ? (
        <Text selectable size={14}>
          {children || NO_VALUE}
        </Text>
      ) : (
        children
      )}
    </View>
  );
}

/**
 * Takes a single string, so several lines have to be joined with line breaks beforehand, as
 * ItemsSection does.
 */
export function Muted({ children }: { children: string }) {
  return (
    <Text selectable size={13} color="secondaryText">
      {children}
    </Text>
  );
}

/**
 * The touch area reaches 12 points beyond the small text on each side. A long label is cut to one
 * line and shrinks, while the arrow keeps its size and stays visible.
 */
export function DetailLink({ label, onPress }: { label: string; onPress(): void }) {
  const { colors } = useTheme();
  const styles = useStyles();
  return (
    <Touchable aria-label={label} activeOpacity={0.6} hitSlop={12} onPress={onPress} style={styles.link}>
      <Text size={14} weight="medium" color="textLink" numberOfLines={1} style={layout.shrink}>
        {label}
      </Text>
      <ArrowRightIcon size={14} color={colors.textLink} style={styles.arrow} />
    </Touchable>
  );
}

/**
 * Two fields of 47% fit in a row, and the 6% left over becomes the gap between them; a third
 * wraps. A full-width field takes a row to itself.
 */
const useStyles = themedStyles(({ colors }) => ({
  section: { gap: 12, padding: 20, borderBottomWidth: 1, borderColor: colors.elevatedDivider },
  heading: { justifyContent: 'space-between', gap: 12 },
  fields: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 16 },
  field: { width: '47%', gap: 5 },
  fullWidth: { width: '100%' },
  link: { ...layout.row, flexShrink: 1, gap: 6 },
  arrow: { flexShrink: 0 },
}));
