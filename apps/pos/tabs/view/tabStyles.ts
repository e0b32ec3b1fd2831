import { StyleSheet } from 'react-native';
import { fonts } from '@/ui/theme/fonts';

const takesFreeWidth = { flex: 1, minWidth: 0 };
const detailText = { fontFamily: fonts.regular, fontSize: 15, lineHeight: 19 };

/** A line of a tab or ticket, wherever it is shown. */
export const tabItemStyles = StyleSheet.create({
  lineItem: { borderBottomWidth: 1, paddingVertical: 5 },
  lineItemButton: {
    flexDirection: 'row',
    gap: 9,
    width: '100%',
    borderRadius: 12,
    paddingHorizontal: 15,
    paddingVertical: 12,
  },
  lineCopy: { ...takesFreeWidth, gap: 6 },
  lineSummaryRow: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    justifyContent: 'space-between',
    gap: 12,
  },
  lineTitleGroup: { ...takesFreeWidth, flexDirection: 'row', alignItems: 'center', gap: 6 },
  lineTitle: { ...takesFreeWidth, fontFamily: fonts.medium, fontSize: 16, lineHeight: 20 },
  linePrice: { fontFamily: fonts.medium, fontSize: 16 },
  lineModifiers: { ...takesFreeWidth, ...detailText },
  lineModifierPrice: { ...detailText, flexShrink: 0 },
});

/** The block under a tab: its note, discount, charges and total. */
export const tabSummaryStyles = StyleSheet.create({
  tabSummary: { borderTopWidth: 1, gap: 15, padding: 15 },
  tabSummaryRow: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 20,
  },
  tabSummaryLabel: { flexShrink: 1, fontFamily: fonts.regular, fontSize: 16 },
  tabSummaryAction: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 8,
    maxWidth: '70%',
  },
  tabSummaryActionText: { fontFamily: fonts.regular, fontSize: 16 },
  // Taller than its row, which must not jump when a value takes its place.
  tabSummaryAddIcon: { marginVertical: -2 },
  tabSummaryRemoveIcon: { width: 20, height: 20, alignItems: 'center', justifyContent: 'center' },
  tabSummaryTotal: { fontFamily: fonts.medium, fontSize: 16 },
});
