/*
 * Draws a payment link's progress as a row of three steps, each a badge beside a title and
 * subtitle. LinkSteps derives the steps and one shared halted flag from the progress, and Step
 * turns a step's state into its badge, its dimming and a single spoken label. Nothing is
 * remembered here, so a new progress value is enough to redraw the row.
 */
import { CheckCircleIcon } from 'phosphor-react-native/src/icons/CheckCircle';
import { HandTapIcon } from 'phosphor-react-native/src/icons/HandTap';
import { MoneyIcon } from 'phosphor-react-native/src/icons/Money';
import { StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import { SmallText, Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { type LinkProgress, type LinkStep, linkSteps } from '../../model/linkProgress';
import { StepBadge } from './StepBadge';

function Step({ step, Icon, halted }: { step: LinkStep; Icon: typeof MoneyIcon; halted: boolean }) {
  const { colors } = useTheme();
  const { title, subtitle, state } = step;
  return (
    <View
      accessible
      role="listitem"
      aria-label={`${title}, ${state}. ${subtitle}`}
      style={[layout.row, styles.step, state === 'pending' && styles.ahead]}
    >
      <StepBadge complete={state === 'completed'} inProgress={state === 'in progress' && !halted}>
        <Icon size={20} color={colors.primaryText} />
      </StepBadge>
      <View style={[layout.shrink, styles.texts]}>
        <Text weight="medium">{title}</Text>
        <SmallText size={13}>{subtitle}</SmallText>
      </View>
    </View>
  );
}

export function LinkSteps({ progress }: { progress: LinkProgress }) {
  // Taken by position: linkSteps has to return the steps in this order, because the icons below
  // are bound to their places.
  const [delivered, opened, paid] = linkSteps(progress);
  // An error or an outdated status takes the turning ring from the step in progress, whose label
  // still says "in progress". Completed steps keep their closed ring.
  const halted = progress.error !== '' || progress.outdated;
  return (
    <View role="list" style={[layout.row, styles.steps]}>
      <Step step={delivered} Icon={CheckCircleIcon} halted={halted} />
      <Step step={opened} Icon={HandTapIcon} halted={halted} />
      <Step step={paid} Icon={MoneyIcon} halted={halted} />
    </View>
  );
}

const styles = StyleSheet.create({
  steps: { justifyContent: 'center', gap: 56, paddingHorizontal: 24, paddingTop: 12, paddingBottom: 28 },
  step: { flexShrink: 1, gap: 12 },
  // Its words say that it has happened, which it has not.
  ahead: { opacity: 0.55 },
  texts: { gap: 2 },
});
