import { themedStyles } from '@/ui/theme/themedStyles';
import { editorColors } from '../../editorColors';

export const ROW_PADDING = 16;

export const useRowStyles = themedStyles(({ mode }) => {
  const { divider, selection } = editorColors[mode];
  return {
    row: { flexDirection: 'row', borderBottomWidth: 1, borderRightWidth: 1, borderColor: divider },
    filler: { flex: 1, borderRightWidth: 1, borderColor: divider },
    /** The pressable body of a row. Its buttons lie beside it, so no tap reaches two things. */
    body: { flex: 1, flexDirection: 'row', alignItems: 'center', paddingHorizontal: ROW_PADDING },
    /** At the end of the body. The gap to a long title comes out of the row's padding. */
    price: { flexShrink: 0, marginLeft: 6, marginRight: -6 },
    button: { width: 50, alignItems: 'center', justifyContent: 'center' },
    /** A body that ends at a button: a long title reaches up to its icon. */
    beforeButton: { paddingRight: 0, marginRight: -10 },
    selection: {
      position: 'absolute',
      inset: 5,
      borderRadius: 7,
      backgroundColor: selection,
      pointerEvents: 'none',
    },
    soldOut: { opacity: 0.45 },
    unavailable: { opacity: 0.35 },
  };
});
