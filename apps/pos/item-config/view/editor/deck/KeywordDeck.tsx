import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useGliding } from '@/ui/useGliding';
import { useShortWindow } from '@/ui/useShortWindow';
import {
  DECK_PADDING,
  deckRows,
  KEY_HEIGHT,
  KEY_ROW_GAP,
  LEVER_MARGIN,
} from '../../../model/editor/editorLayout';
import { isVariationChosen } from '../../../model/editor/editorState';
import { hasTweak } from '../../../model/editor/tweakRules';
import { fading, STAGE_SWITCH_MS, settling } from '../../motion';
import type { Editor } from '../useEditorState';
import { QuickModifierKey, VariationKey } from './DeckKeys';

/** Leaves room for seven keys in a window 1024 wide. */
const SIDE_PADDING = 12;

/** When the keys fade out, the lever moves up into their place. */
function useStageMotion(keysLive: boolean, keyRows: number) {
  const keysOpacity = useGliding(Number(keysLive), fading(STAGE_SWITCH_MS));
  const lift = useGliding(Number(!keysLive), settling(STAGE_SWITCH_MS));
  const fullLift = keyRows * (KEY_HEIGHT + KEY_ROW_GAP);
  return {
    keys: useAnimatedStyle(() => ({ opacity: keysOpacity.value })),
    lever: useAnimatedStyle(() => ({ transform: [{ translateY: -fullLift * lift.value }] })),
  };
}

/** Rows of variation and keyword keys over the lever. Taps beside them fall through to the backdrop. */
export function KeywordDeck({
  editor: { state, actions },
  children: lever,
}: {
  editor: Editor;
  children: ReactNode;
}) {
  const insets = useSafeAreaInsets();
  const { variationGroups, keywordRows, count } = deckRows(state.item, useShortWindow());
  const keysLive = state.stage === 'tweaks';
  const motion = useStageMotion(keysLive, count);
  const padding = {
    paddingTop: DECK_PADDING,
    paddingBottom: Math.max(DECK_PADDING, insets.bottom),
    paddingLeft: SIDE_PADDING + insets.left,
    paddingRight: SIDE_PADDING + insets.right,
  };

  return (
    <View style={[styles.deck, padding]}>
      <Animated.View aria-hidden={!keysLive} style={motion.keys}>
        <View style={!keysLive && styles.untouchable}>
          {variationGroups.map((group) => (
            <View key={group.id} role="radiogroup" aria-label={group.title} style={styles.row}>
              {group.options.map((option) => (
                <VariationKey
                  key={option.id}
                  groupId={group.id}
                  option={option}
                  selected={isVariationChosen(state, option)}
                  onPress={actions.selectVariation}
                />
              ))}
            </View>
          ))}
          {keywordRows.map((keywords) => (
            <View key={keywords[0]?.placement} style={styles.row}>
              {keywords.map((keyword) => (
                <QuickModifierKey
                  key={keyword.id}
                  keyword={keyword}
                  selected={keyword.id === state.activeKeyword?.id || hasTweak(state, keyword.id, null)}
                  onPress={actions.pressKeyword}
                />
              ))}
            </View>
          ))}
        </View>
      </Animated.View>
      <Animated.View style={[styles.lever, motion.lever]}>{lever}</Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  deck: { alignItems: 'center', pointerEvents: 'box-none' },
  untouchable: { pointerEvents: 'none' },
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: 8,
    marginBottom: KEY_ROW_GAP,
  },
  lever: { marginTop: LEVER_MARGIN },
});
