/*
 * Provides the labelled rows of the design form: a switch, tabs, a slider and a choice of line
 * samples. They share one frame that gives the label the free space and puts the control after it.
 * The rows hold no state of their own, but show the value they are given and report a new one
 * through onChange.
 */
import type { ComponentProps, ReactNode } from 'react';
import { View, type ViewStyle } from 'react-native';
import { Touchable } from '@/ui/buttons/Touchable';
import { Switch } from '@/ui/inputs/Switch';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { PillTabs } from '@/ui/tabs/PillTabs';
import { themedStyles } from '@/ui/theme/themedStyles';
import { PaperFeedSlider } from '../controls/PaperFeedSlider';

interface RowProps<Value> {
  label: string;
  value: Value;
  onChange(value: Value): void;
  disabled: boolean;
}

/**
 * NoInfer lets the value and onChange decide the type, so an option the field can't hold is a type
 * error instead of widening the type.
 */
type Options<Value, Extra = unknown> = {
  options: readonly ({ value: NoInfer<Value>; label: string } & Extra)[];
};

function Row({ label, children }: { label: string; children: ReactNode }) {
  const styles = useStyles();
  return (
    <View style={[layout.row, styles.row]}>
      <Text size={14} style={layout.fill}>
        {label}
      </Text>
      {children}
    </View>
  );
}

export function ToggleRow({ label, onChange, ...state }: RowProps<boolean>) {
  return (
    <Row label={label}>
      <Switch {...state} aria-label={label} onValueChange={onChange} />
    </Row>
  );
}

export function ChoiceRow<Value extends string | number>(tabs: RowProps<Value> & Options<Value>) {
  return (
    <Row label={tabs.label}>
      <PillTabs {...tabs} centerInRow height={36} fontSize={13} horizontalPadding={14} />
    </Row>
  );
}

/**
 * The fixed width around the slider gives every slider row the same track space, however long its
 * label is.
 */
export function SliderRow(slider: ComponentProps<typeof PaperFeedSlider> & { label: string }) {
  const styles = useStyles();
  return (
    <Row label={slider.label}>
      <View style={styles.slider}>
        <PaperFeedSlider {...slider} compact />
      </View>
    </Row>
  );
}

/** Each choice is drawn as a sample of its line. */
export function SeparatorRow<Value>({
  label,
  options,
  value,
  onChange,
  disabled,
}: RowProps<Value> & Options<Value, { line: ViewStyle }>) {
  // Labels serve as keys, so they must differ within one set of options. Each option's line comes
  // last and overrides the base line, so a thickness of 3 replaces the base 1 while the colour
  // stays.
  const styles = useStyles();
  return (
    <Row label={label}>
      <View role="radiogroup" aria-label={label} style={layout.row}>
        {options.map((option) => (
          <Touchable
            key={option.label}
            role="radio"
            aria-label={option.label}
            aria-checked={option.value === value}
            disabled={disabled}
            onPress={() => onChange(option.value)}
            style={[layout.centered, styles.choice, option.value === value && styles.chosen]}
          >
            <View style={[styles.line, option.line]} />
          </Touchable>
        ))}
      </View>
    </Row>
  );
}

/**
 * The sample line has no height of its own: its top border is what shows.
 */
const useStyles = themedStyles(({ colors }) => ({
  row: { height: 50, gap: 8, paddingHorizontal: 12 },
  slider: { width: 205 },
  choice: { width: 48, height: 30, borderRadius: 8 },
  chosen: { backgroundColor: colors.mutedIndicator },
  line: { width: 26, borderTopWidth: 1, borderColor: colors.primaryText },
}));
