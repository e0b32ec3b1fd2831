import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { usePosModalAppearance } from '@/ui/modals/posModalAppearance';
import { useMeasuredSize } from '@/ui/useMeasuredSize';
import { itemUsesQuickModifierFirstFlow } from '../../model/configurableItem';
import { deckRows, editorLayout, estimatedDeckHeight } from '../../model/editor/editorLayout';
import { Backdrop } from '../Backdrop';
import { ConfigurationModalHeader } from '../ConfigurationModalHeader';
import { ItemQuantityLever } from '../ItemQuantityLever';
import { type Slide, useSlideStyle } from '../useSlide';
import { ActiveTransformerToast } from './deck/ActiveTransformerToast';
import { KeywordDeck } from './deck/KeywordDeck';
import { OptionGrid } from './grid/OptionGrid';
import type { Editor } from './useEditorState';

interface EditorScreenProps {
  editor: Editor;
  slide: Slide;
  /** A group's page or a nested editor lies on top. */
  covered: boolean;
  onDismiss(): void;
  onRemove(): void;
  onQuantityChange?(quantity: number): void;
  /** The summary panel. */
  children: ReactNode;
}

/** The surface with the options, which drops from the top, and the deck of keys, which rises to meet it. */
export function EditorScreen({
  editor,
  slide,
  covered,
  onDismiss,
  onRemove,
  onQuantityChange,
  children,
}: EditorScreenProps) {
  const { state, actions } = editor;
  const { item, activeKeyword } = state;
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const { backdropColor: _, ...look } = usePosModalAppearance({ opaque: true });
  const dropping = useSlideStyle(slide, -window.height);
  const rising = useSlideStyle(slide, window.height);

  const [deck, measureDeck] = useMeasuredSize();
  const deckHeight = deck.height || estimatedDeckHeight(deckRows(item).count, insets.bottom);
  const measures = editorLayout(window, insets.top, deckHeight);
  const canStepBack = state.stage === 'modifiers' && itemUsesQuickModifierFirstFlow(item);

  return (
    <View aria-hidden={covered} style={styles.column}>
      <Backdrop opacity={slide.backdropOpacity} onPress={onDismiss} />
      <Animated.View
        role="dialog"
        aria-label={`Add tweaks to ${item.title}`}
        style={[look, styles.surface, dropping]}
      >
        <ConfigurationModalHeader
          title={`Quick modify ${item.title}`}
          accessibilityLabel="Close quick modifiers"
          onBack={canStepBack ? () => actions.showStage('tweaks') : onDismiss}
          prepTimeMinutes={item.prepTimeMinutes}
          stockQuantity={item.stockQuantity}
          topInset={insets.top}
          leftInset={insets.left}
          rightInset={insets.right}
        />
        <View style={{ height: measures.contentHeight }}>
          <OptionGrid editor={editor} measures={measures} />
          <View
            style={[styles.summary, { width: measures.summaryWidth, backgroundColor: look.backgroundColor }]}
          >
            {children}
          </View>
        </View>
        {activeKeyword && (
          <ActiveTransformerToast
            keyword={activeKeyword}
            phrase={state.tweaks.findLast(({ tweakId }) => tweakId === activeKeyword.id)?.text}
            room={window.width - insets.left - insets.right - 32}
            top={Math.max(5, insets.top - 10)}
            onDismiss={actions.clearKeyword}
          />
        )}
      </Animated.View>
      <Animated.View onLayout={measureDeck} pointerEvents="box-none" style={rising}>
        <KeywordDeck editor={editor}>
          <ItemQuantityLever
            quantity={state.quantity}
            onQuantityChange={onQuantityChange}
            onDismiss={onRemove}
          />
        </KeywordDeck>
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1, justifyContent: 'flex-end' },
  surface: { borderRadius: 25, overflow: 'hidden' },
  summary: { position: 'absolute', top: 0, right: 0, bottom: 0 },
});
