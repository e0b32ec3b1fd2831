import { useWindowDimensions, View } from 'react-native';
import { themedStyles } from '../theme/themedStyles';
import { useMeasuredSize } from '../useMeasuredSize';
import { useStableCallback } from '../useStableCallback';
import { AmountKeyButton } from './AmountKeyButton';
import { KEY_GAP, KEY_HEIGHT, type PostcodeKey } from './keypadKey';
import { letterKeyWidths, unitKeyWidth } from './postcodeKeyWidths';

interface PostcodeKeypadProps {
  disabled?: boolean;
  onPress(key: PostcodeKey): void;
}

const TOP_ROW = [...'0123456789', 'delete'];
const LETTER_ROWS = [[...'QWERTYUIOP'], [...'ASDFGHJKL'], [...'ZXCVBNM', 'space']];
const SEARCH_HEIGHT = 3 * KEY_HEIGHT + 2 * KEY_GAP;
const SIDE_PADDING = 16;
const GROUP_SHARE = 0.9;
const MAX_GROUP_WIDTH = 1270;

/** A wide letter-and-digit keyboard. The caller keeps and edits the postcode. */
export function PostcodeKeypad({ disabled = false, onPress }: PostcodeKeypadProps) {
  const styles = useStyles();
  // It usually spans the window, so the first frame is mostly right already.
  const window = useWindowDimensions();
  const [box, onLayout] = useMeasuredSize();
  const innerWidth = (box.width || window.width) - 2 * SIDE_PADDING;
  const unit = unitKeyWidth(Math.min(MAX_GROUP_WIDTH, innerWidth * GROUP_SHARE));
  const key = { compact: true, disabled, onPress: useStableCallback(onPress) };

  return (
    <View onLayout={onLayout} style={styles.box}>
      <View style={styles.row}>
        {TOP_ROW.map((name) => (
          <AmountKeyButton key={name} {...key} digit={name} keyWidth={unit} />
        ))}
      </View>
      <View style={styles.row}>
        <View style={styles.letters}>
          {LETTER_ROWS.map((names) => {
            const widths = letterKeyWidths(names, unit);
            return (
              <View key={names[0]} style={styles.row}>
                {names.map((name, index) => (
                  <AmountKeyButton key={name} {...key} digit={name} keyWidth={widths[index]} />
                ))}
              </View>
            );
          })}
        </View>
        <AmountKeyButton {...key} digit="search" keyWidth={unit} keyHeight={SEARCH_HEIGHT} />
      </View>
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  box: {
    width: '100%',
    alignItems: 'center',
    gap: KEY_GAP,
    paddingHorizontal: SIDE_PADDING,
    paddingVertical: 42,
    backgroundColor: colors.keypadBackground,
  },
  row: { flexDirection: 'row', gap: KEY_GAP },
  letters: { gap: KEY_GAP },
}));
