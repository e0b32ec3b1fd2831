import { StyleSheet, View } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Checkbox } from '@/ui/inputs/Checkbox';
import { RadioButton } from '@/ui/inputs/RadioButton';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';

export interface Choice<Value> {
  value: Value;
  label: string;
  description?: string;
}

interface ChoiceGroupProps<Value> {
  label: string;
  options: Choice<Value>[];
  value: Value | undefined;
  onChange(value: Value): void;
  disabled: boolean;
  mark?: 'check' | 'radio';
  horizontal?: boolean;
}

export function ChoiceGroup<Value extends string>(props: ChoiceGroupProps<Value>) {
  const { options, onChange, disabled, mark = 'check', horizontal = false } = props;
  const Mark = mark === 'check' ? Checkbox : RadioButton;
  return (
    <View
      role="radiogroup"
      aria-label={props.label}
      style={[horizontal && styles.across, disabled && styles.dimmed]}
    >
      {options.map(({ value, label, description }) => (
        <Touchable
          key={value}
          role="radio"
          aria-label={label}
          aria-checked={value === props.value}
          disabled={disabled}
          onPress={() => onChange(value)}
          style={[layout.row, styles.option]}
        >
          <Mark selected={value === props.value} />
          <View style={[layout.shrink, styles.texts]}>
            <Text weight="medium">{label}</Text>
            {description !== undefined && <SmallText>{description}</SmallText>}
          </View>
        </Touchable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  across: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 32 },
  dimmed: { opacity: 0.5 },
  option: { minHeight: 44, paddingVertical: 9, gap: 14 },
  texts: { gap: 3 },
});
