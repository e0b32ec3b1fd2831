/*
 * Draws the top row of a details panel, with the titles between an optional back button and the
 * close button. The titles take all the width left over, which keeps the close button at the right
 * edge.
 */
import { ArrowLeftIcon } from 'phosphor-react-native/src/icons/ArrowLeft';
import { XIcon } from 'phosphor-react-native/src/icons/X';
import { View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { IconButton } from '../controls/IconButton';

interface DetailsHeaderProps {
  title: string;
  subtitle: string;
  closeLabel: string;
  /**
   * Leave it out when there is no earlier view, and the back button is not drawn.
   */
  onBack?(): void;
  onClose(): void;
}

export function DetailsHeader({ title, subtitle, closeLabel, onBack, onClose }: DetailsHeaderProps) {
  const styles = useStyles();
  // Without a back button the titles get a 12 point margin, which with the header's padding of 8
  // puts them 20 points in, in line with the content of the sections below.
  return (
    <View style={[layout.row, styles.header]}>
      {onBack && <IconButton label="Back to previous details" Icon={ArrowLeftIcon} onPress={onBack} />}
      <View style={[styles.titles, !onBack && styles.indented]}>
        <Text role="heading" selectable size={18} weight="semibold">
          {title}
        </Text>
        <Text selectable size={13} color="secondaryText" numberOfLines={2}>
          {subtitle}
        </Text>
      </View>
      <IconButton label={closeLabel} Icon={XIcon} onPress={onClose} />
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  header: {
    paddingHorizontal: 8,
    paddingVertical: 16,
    borderBottomWidth: 1,
    borderColor: colors.elevatedDivider,
  },
  titles: { flex: 1, gap: 3 },
  indented: { marginLeft: 12 },
}));
