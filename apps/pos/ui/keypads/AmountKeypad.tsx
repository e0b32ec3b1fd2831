import { type StyleProp, View, type ViewStyle } from 'react-native';
import { layout } from '../layout';
import { themedStyles } from '../theme/themedStyles';
import { useStableCallback } from '../useStableCallback';
import { AmountKeyButton } from './AmountKeyButton';
import { type AmountKey, KEY_GAP } from './keypadKey';

interface AmountKeypadProps {
  disabled?: boolean;
  onPress(key: AmountKey): void;
  style?: StyleProp<ViewStyle>;
}

const ROWS: AmountKey[][] = [
  ['1', '2', '3'],
  ['4', '5', '6'],
  ['7', '8', '9'],
  ['decimal', '0', 'delete'],
];

const LETTERS: Partial<Record<AmountKey, string>> = {
  2: 'ABC',
  3: 'DEF',
  4: 'GHI',
  5: 'JKL',
  6: 'MNO',
  7: 'PQRS',
  8: 'TUV',
  9: 'WXYZ',
};

/** A phone-style pad for amounts. The caller keeps and edits the value. */
export function AmountKeypad({ disabled = false, onPress, style }: AmountKeypadProps) {
  const styles = useStyles();
  const press = useStableCallback(onPress);
  return (
    <View style={[layout.centered, styles.box, style]}>
      {ROWS.map((keys) => (
        <View key={keys[0]} style={styles.row}>
          {keys.map((key) => (
            <AmountKeyButton
              key={key}
              digit={key}
              letters={LETTERS[key]}
              disabled={disabled}
              onPress={press}
            />
          ))}
        </View>
      ))}
    </View>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  box: { height: 360, gap: KEY_GAP, backgroundColor: colors.keypadBackground },
  row: { flexDirection: 'row', gap: KEY_GAP },
}));
