import { MinusIcon } from 'phosphor-react-native/src/icons/Minus';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { type ModifierRowProps, OptionText } from './rowParts';
import { ROW_PADDING, useRowStyles } from './rowStyles';

/** The inside of a row whose option can be had several times: its left half removes one, its right half adds. */
export function QuantityHalves({
  group,
  option,
  subtitle,
  quantity,
  checked,
  limitReached,
  actions,
}: ModifierRowProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const { unavailable } = useRowStyles();
  const changeBy = (step: number) => () => actions.updateModifier(group, option, quantity + step);
  return (
    <>
      <View style={[StyleSheet.absoluteFill, styles.halves]}>
        {checked && (
          <Touchable
            aria-label={`Remove ${option.title}`}
            onPress={changeBy(-1)}
            style={[styles.half, styles.minus]}
          >
            <MinusIcon size={20} color={colors.iconColor} />
          </Touchable>
        )}
        <Touchable
          aria-label={`Add ${option.title}`}
          disabled={limitReached}
          onPress={changeBy(1)}
          style={[styles.half, styles.trailing, checked && styles.plus]}
        >
          <View style={limitReached && unavailable}>
            <PlusIcon size={20} color={colors.iconColor} />
          </View>
        </Touchable>
      </View>
      <View style={[layout.row, styles.text]}>
        <OptionText
          title={checked ? `${quantity}x ${option.title}` : option.title}
          subtitle={subtitle}
          align="center"
        />
      </View>
    </>
  );
}

const useStyles = themedStyles(({ dark }) => ({
  halves: { flexDirection: 'row', justifyContent: 'flex-end', padding: 5 },
  half: { width: '50%', justifyContent: 'center', paddingHorizontal: ROW_PADDING - 5 },
  trailing: { alignItems: 'flex-end' },
  minus: {
    borderTopLeftRadius: 7,
    borderBottomLeftRadius: 7,
    backgroundColor: dark ? 'rgba(255, 255, 255, 0.05)' : 'rgba(0, 0, 0, 0.08)',
  },
  plus: {
    borderTopRightRadius: 7,
    borderBottomRightRadius: 7,
    backgroundColor: dark ? 'rgba(255, 255, 255, 0.09)' : 'rgba(0, 0, 0, 0.04)',
  },
  text: { flex: 1, paddingHorizontal: 44, pointerEvents: 'none' },
}));
