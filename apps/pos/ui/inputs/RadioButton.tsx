import { View } from 'react-native';
import { layout } from '../layout';
import { themedStyles } from '../theme/themedStyles';
import { withAlpha } from '../theme/withAlpha';
import { ring } from './ring';

interface RadioButtonProps {
  selected: boolean;
  variant?: 'default' | 'storefront';
}

/** Only the mark: the row that holds it takes the press and carries the role. */
export function RadioButton({ selected, variant = 'default' }: RadioButtonProps) {
  const styles = useStyles();
  return (
    <View style={[layout.centered, styles.circle, styles[`${variant}${selected ? 'On' : 'Off'}`]]}>
      {selected && <View style={styles[`${variant}Dot`]} />}
    </View>
  );
}

const useStyles = themedStyles(({ colors, dark }) => {
  const halo = dark ? withAlpha(colors.primaryUI, 0.35) : colors.inputFocusRing;
  return {
    circle: {
      width: 20,
      height: 20,
      borderRadius: 10,
      backgroundColor: colors.radioBackground,
      pointerEvents: 'none',
    },
    defaultOff: {
      boxShadow: `${ring(1.06897, colors.radioOutline)}, 0px 2.13793px 4.27586px ${colors.radioShadow}`,
    },
    defaultOn: { boxShadow: `${ring(1.00484, colors.primaryUI)}, ${ring(3.2069, halo)}` },
    defaultDot: { width: 12, height: 12, borderRadius: 6, backgroundColor: colors.primaryUI },
    storefrontOff: { borderWidth: 1, borderColor: '#D1D5DB', backgroundColor: '#FFFFFF' },
    storefrontOn: { borderWidth: 1, borderColor: colors.primaryUI, backgroundColor: colors.primaryUI },
    storefrontDot: { width: 8, height: 8, borderRadius: 4, backgroundColor: '#FFFFFF' },
  };
});
