import { themedStyles } from '@/ui/theme/themedStyles';

/** What the lists and the reports have in common. */
export const useTransactionStyles = themedStyles(({ colors }) => ({
  titleRow: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 36,
    gap: 12,
  },
  headerText: { opacity: 0.5 },
  tableRow: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 45,
    borderBottomWidth: 1,
    borderColor: colors.elevatedDivider,
  },
  figures: { fontVariant: ['tabular-nums'] },
}));
