import { useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { itemUsesQuickModifierFirstFlow } from '@/menu/model/configurableItem';
import { ConfigurationModalHeader } from '../ConfigurationModalHeader';
import { ActiveTransformerToast } from './deck/ActiveTransformerToast';
import type { Editor } from './useEditorState';

/** The item's title, which gives way to the active keyword. A swipe hides that without clearing the keyword. */
export function EditorHeader({
  editor: { state, actions },
  onDismiss,
}: {
  editor: Editor;
  onDismiss(): void;
}) {
  const { item, activeKeyword } = state;
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const [swipedKey, setSwipedKey] = useState<string | null>(null);
  if (!activeKeyword && swipedKey) setSwipedKey(null);

  const phrase = state.tweaks.findLast(({ tweakId }) => tweakId === activeKeyword?.id)?.text;
  const messageKey = `${activeKeyword?.id}:${phrase}`;
  const toastKeyword = messageKey === swipedKey ? null : activeKeyword;

  function goBack() {
    if (state.stage === 'modifiers' && itemUsesQuickModifierFirstFlow(item)) actions.showStage('tweaks');
    else onDismiss();
  }

  return (
    <>
      <ConfigurationModalHeader
        title={`Quick modify ${item.title}`}
        titleCovered={toastKeyword !== null}
        accessibilityLabel="Close quick modifiers"
        onBack={goBack}
        prepTimeMinutes={item.prepTimeMinutes}
        stockQuantity={item.stockQuantity}
        topInset={insets.top}
        leftInset={insets.left}
        rightInset={insets.right}
      />
      {toastKeyword && (
        <ActiveTransformerToast
          keyword={toastKeyword}
          phrase={phrase}
          messageKey={messageKey}
          room={window.width - insets.left - insets.right - 32}
          top={Math.max(5, insets.top - 10)}
          onSwipe={() => setSwipedKey(messageKey)}
          onDismiss={actions.clearKeyword}
        />
      )}
    </>
  );
}
