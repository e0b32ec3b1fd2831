import { tabItemStyles } from '@/tabs/view/tabStyles';
import { themedStyles } from '@/ui/theme/themedStyles';

export const useRowStyles = themedStyles(({ colors, dark }) => ({
  row: { ...tabItemStyles.lineItem, borderColor: colors.tabHeaderBorder },
  highlighted: { backgroundColor: dark ? 'rgba(255, 255, 255, 0.1)' : 'rgba(0, 0, 0, 0.05)' },
}));
