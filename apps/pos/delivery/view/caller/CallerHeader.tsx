/*
 * Draws the top of a caller panel over a ring pattern: whether the call is simulated, the number
 * or a fallback text, and the customer's line when there is one.
 */
import { StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { type Call, type CallingCustomer, customerLine, displayNumber } from '../../model/caller';
import { CallerWavePattern } from './CallerWavePattern';

interface CallerHeaderProps {
  call: Call;
  /**
   * Undefined, as after a failed lookup, leaves the customer line out. Null still reaches
   * `customerLine`, so a finished lookup that found nobody is told apart from one that failed.
   */
  customer: CallingCustomer;
  /** On the floating card, whose header is a handle and so has no text to select. */
  animate?: boolean;
}

export function CallerHeader({ call, customer, animate = false }: CallerHeaderProps) {
  return (
    <View style={[layout.centered, styles.header]}>
      <CallerWavePattern color={useTheme().colors.primaryText} active={animate} />
      <Text size={13} color="secondaryText">
        {call.simulation ? 'Simulated call' : 'Incoming call'}
      </Text>
      <Text role="heading" size={26} weight="medium" align="center" selectable={!animate}>
        {displayNumber(call.phone) || 'Unknown caller'}
      </Text>
      {customer !== undefined && (
        <Text lineHeight={21} align="center">
          {customerLine(customer)}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { minHeight: 170, padding: 24, gap: 6, overflow: 'hidden' },
});
