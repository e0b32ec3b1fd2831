/*
 * Shows the first waiting call in a draggable card until staff choose what it is. The card looks
 * the caller up, then offers the options. A choice is stored on the queued call with the customer
 * and phone found, which unmounts the card here and lets `CallerOrderPrompt` take over.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import Animated from 'react-native-reanimated';
import { useStore } from '@/lib/useStore';
import { PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { useBackPress } from '@/ui/screens/useBackPress';
import { callerQueue, chooseForCaller, closeCaller } from '../../data/caller-id/callerQueue';
import type { CallerRequest } from '../../model/caller';
import { CallerHeader } from './CallerHeader';
import { useCallerCustomer } from './useCallerCustomer';
import { useCallerOptions } from './useCallerOptions';
import { useCardDrag } from './useCardDrag';

function FloatingCard({ call }: { call: CallerRequest }) {
  const { phone, customer, failed, loading, retry } = useCallerCustomer(call);
  const { drag, style, onLayout } = useCardDrag();
  const dismiss = () => closeCaller(call.id);
  // The handler follows the card's visibility: during the lookup nothing is on screen that a back
  // press could dismiss.
  useBackPress(dismiss, !loading);
  const options = useCallerOptions({
    // The customer may be undefined after a failed lookup. Staff can still choose, and the retry
    // option is offered beside the others.
    onChoose: (action) => chooseForCaller(call.id, { action, customer, phone }),
    onDismiss: dismiss,
    onRetry: failed ? retry : undefined,
  });
  // This return has to stay below the hooks, whose order must be the same on each render. The card
  // first appears with its lookup settled, so its header does not change under the user's finger.
  if (loading) return null;

  const header = (
    <GestureDetector gesture={drag}>
      <View collapsable={false} accessibilityHint="Drag this header to move the caller window">
        <CallerHeader call={call} customer={customer} animate />
      </View>
    </GestureDetector>
  );
  return (
    <Animated.View role="region" aria-label="Caller" onLayout={onLayout} style={[styles.card, ...style]}>
      <ScrollView bounces={false} overScrollMode="never" showsVerticalScrollIndicator={false}>
        <PosActionMenuPanel blur animateEntrance header={header} options={options} />
      </ScrollView>
    </Animated.View>
  );
}

/** Floats over any screen while the first waiting call has no choice yet. Work goes on around it. */
export function IncomingCallerCard() {
  const call = useStore(callerQueue, ([first]) => first);
  // Keyed by call, so a new caller starts with a fresh lookup and the card back at its resting
  // place.
  return call && !call.selection ? <FloatingCard key={call.id} call={call} /> : null;
}

const styles = StyleSheet.create({
  card: { position: 'absolute', zIndex: 1000 },
});
