import { memo } from 'react';
import { View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { COLUMN_HEADER_HEIGHT } from '../../../model/editor/editorLayout';
import { editorColors } from '../../editorColors';
import { SelectedMark } from '../SelectedMark';

interface ColumnHeaderProps {
  /** The group's first column shows the title and the rule, its last the state of a required choice. */
  isFirst: boolean;
  isLast: boolean;
  title: string;
  rule?: string;
  requiredChoice?: 'missing' | 'made';
}

const URGENT_RULE_INK = 'rgba(255, 255, 255, 0.85)';

/** The headers of one group's columns join into a band with rounded ends. */
export const ColumnHeader = memo(function ColumnHeader({
  isFirst,
  isLast,
  title,
  rule,
  requiredChoice,
}: ColumnHeaderProps) {
  const styles = useStyles();
  const urgent = requiredChoice === 'missing';
  return (
    <View
      style={[
        layout.row,
        styles.band,
        urgent && styles.urgent,
        isFirst && styles.start,
        isLast && styles.end,
      ]}
    >
      <Text
        size={14}
        weight="medium"
        color={urgent ? '#FFFFFF' : 'primaryText'}
        numberOfLines={1}
        style={layout.shrink}
      >
        {isFirst && title}
      </Text>
      <Text
        size={13}
        color={urgent ? URGENT_RULE_INK : 'secondaryText'}
        numberOfLines={1}
        style={styles.rule}
      >
        {isFirst && rule}
      </Text>
      {isLast && urgent && (
        <Text size={13} weight="medium" color="#FFFFFF">
          Must select
        </Text>
      )}
      {isLast && requiredChoice === 'made' && <SelectedMark />}
    </View>
  );
});

const MARGIN = 4;
const RADIUS = 9;

const useStyles = themedStyles(({ colors, mode }) => ({
  band: {
    height: COLUMN_HEADER_HEIGHT - MARGIN,
    marginTop: MARGIN,
    paddingLeft: 12,
    gap: 8,
    backgroundColor: editorColors[mode].band,
  },
  // A long title gives way to the rule.
  rule: { flexGrow: 1, flexShrink: 0 },
  urgent: { backgroundColor: colors.negativeColor },
  start: { marginLeft: MARGIN, borderTopLeftRadius: RADIUS, borderBottomLeftRadius: RADIUS },
  end: {
    marginRight: MARGIN,
    paddingRight: 12,
    borderTopRightRadius: RADIUS,
    borderBottomRightRadius: RADIUS,
  },
}));
