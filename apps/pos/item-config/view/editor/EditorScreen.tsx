import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { usePosModalAppearance } from '@/ui/modals/posModalAppearance';
import { useShortWindow } from '@/ui/useShortWindow';
import { deckRows, editorLayout, estimatedDeckHeight } from '../../model/editor/editorLayout';
import { Backdrop } from '../Backdrop';
import { ItemQuantityLever } from '../ItemQuantityLever';
import { useSlide, useSlideStyle } from '../useSlide';
import { KeywordDeck } from './deck/KeywordDeck';
import { EditorHeader } from './EditorHeader';
import { OptionGrid } from './grid/OptionGrid';
import type { Editor } from './useEditorState';

interface EditorScreenProps {
  editor: Editor;
  /** A group's page or a nested editor lies on top. */
  covered: boolean;
  onDismiss(): void;
  onRemove(): void;
  onQuantityChange?(quantity: number): void;
  renderSummary(height: number): ReactNode;
}

/** The surface with the options, which drops from the top, and the deck of keys, which rises to meet it. */
export function EditorScreen({
  editor,
  covered,
  onDismiss,
  onRemove,
  onQuantityChange,
  renderSummary,
}: EditorScreenProps) {
  const { item, quantity } = editor.state;
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const { backdropColor: _, ...look } = usePosModalAppearance({ opaque: true });
  const slide = useSlide();
  useEffect(() => slide.enter(), [slide]);
  const dropping = useSlideStyle(slide, -window.height);
  const rising = useSlideStyle(slide, window.height);

  const keyRows = deckRows(item, useShortWindow()).count;
  const [deckHeight, setDeckHeight] = useState(estimatedDeckHeight(keyRows, insets.bottom));
  const measures = editorLayout(window, insets.top, deckHeight);

  return (
    <View aria-hidden={covered} style={styles.column}>
      <Backdrop opacity={slide.backdropOpacity} onPress={onDismiss} />
      <Animated.View
        role="dialog"
        aria-label={`Add tweaks to ${item.title}`}
        style={[look, styles.surface, dropping]}
      >
        <EditorHeader editor={editor} onDismiss={onDismiss} />
        <View style={{ height: measures.contentHeight }}>
          <OptionGrid editor={editor} measures={measures} />
          <View
            style={[styles.summary, { width: measures.summaryWidth, backgroundColor: look.backgroundColor }]}
          >
            {renderSummary(measures.contentHeight)}
          </View>
        </View>
      </Animated.View>
      <Animated.View
        // In whole points, as it was estimated: a difference would draw the whole editor again as it opens.
        onLayout={({ nativeEvent }) => setDeckHeight(Math.round(nativeEvent.layout.height))}
        pointerEvents="box-none"
        style={rising}
      >
        <KeywordDeck editor={editor}>
          <ItemQuantityLever quantity={quantity} onQuantityChange={onQuantityChange} onDismiss={onRemove} />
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
