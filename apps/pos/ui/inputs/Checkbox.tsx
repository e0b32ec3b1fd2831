import { CheckIcon } from 'phosphor-react-native/src/icons/Check';
import { View } from 'react-native';
import { layout } from '../layout';
import { themedStyles } from '../theme/themedStyles';
import { useTheme } from '../theme/useTheme';
import { ring } from './ring';

interface CheckboxProps {
  selected: boolean;
  size?: number;
  variant?: 'default' | 'storefront' | 'address';
}

/** Only the mark: the row that holds it takes the press and carries the role. */
export function Checkbox({ selected, size = 20, variant = 'default' }: CheckboxProps) {
  const ink = useTheme().colors.onPrimaryButton;
  const styles = useStyles();
  const borderRadius = { default: 0.225 * size, storefront: 4, address: size / 2 }[variant];
  const thickened = variant === 'storefront' && { stroke: ink, strokeWidth: 16, strokeLinejoin: 'round' };
  return (
    <View
      style={[
        layout.centered,
        styles[`${variant}${selected ? 'On' : 'Off'}`],
        { width: size, height: size, borderRadius, pointerEvents: 'none' },
      ]}
    >
      {selected && <CheckIcon size={0.7 * size} weight="bold" color={ink} {...thickened} />}
    </View>
  );
}

const useStyles = themedStyles(({ colors, dark }) => ({
  defaultOff: {
    backgroundColor: colors.radioBackground,
    boxShadow: `${ring(1, dark ? 'rgba(255, 255, 255, 0.2)' : colors.radioOutline)}, 0px 2px 4px ${colors.radioShadow}`,
  },
  defaultOn: {
    backgroundColor: colors.primaryUI,
    boxShadow: '0px 0px 0px 1px #0059FF, 0px 0px 0px 4px rgba(0, 89, 255, 0.17)',
  },
  storefrontOff: { borderWidth: 1, borderColor: '#D1D5DB', backgroundColor: '#FFFFFF' },
  storefrontOn: { borderWidth: 1, borderColor: colors.primaryUI, backgroundColor: colors.primaryUI },
  addressOff: { borderWidth: 1.5, borderColor: '#E3E3E3', backgroundColor: '#FFFFFF' },
  addressOn: { backgroundColor: '#333330' },
}));
