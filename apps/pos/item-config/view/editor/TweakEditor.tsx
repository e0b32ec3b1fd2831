import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { TabDraftItem } from '@/tabs/model/tabDraftItem';
import { PosModal } from '@/ui/modals/PosModal';
import { useStableCallback } from '@/ui/useStableCallback';
import { type EditorInput, editorLine } from '../../model/editor/editorLine';
import { editorTotals } from '../../model/editor/editorPricing';
import { editorGroups } from '../../model/editor/editorState';
import { nestedEditorInput } from '../../model/editor/nestedEditing';
import { ItemDiscountEditor } from '../sheets/ItemDiscountEditor';
import { ItemNoteEditor } from '../sheets/ItemNoteEditor';
import { EditorScreen } from './EditorScreen';
import { GroupPage } from './GroupPage';
import { SummaryPanel } from './summary/SummaryPanel';
import { useEditorState } from './useEditorState';

export interface TweakEditorProps extends EditorInput {
  currency: string;
  /** The editor configures an item inside another editor's item: one unit, with no discount. */
  nested?: boolean;
  /** Before `onClose`, or instead of it in a nested editor. The editor stays open when it answers false. */
  onAdd(line: TabDraftItem): unknown;
  onClose(): void;
  /** Instead of `onClose`, when the lever removes the edited line. */
  onRemove?(): void;
}

export function TweakEditor({
  currency,
  nested = false,
  onAdd,
  onClose,
  onRemove,
  ...input
}: TweakEditorProps) {
  const editor = useEditorState(input, currency);
  const { state, actions } = editor;
  const [sheet, setSheet] = useState<'note' | 'discount' | null>(null);

  const edited = input.initialDraft;
  const openGroup = editorGroups(state).find(({ id }) => id === state.openGroupId);
  const inner = nestedEditorInput(state);

  const removeOrDismiss = useStableCallback(() => (edited && onRemove ? onRemove() : onClose()));

  function completeConfiguration() {
    if (onAdd(editorLine(state, edited)) !== false && !nested) onClose();
  }

  function closeTopLayer() {
    if (inner) actions.closeNestedItem();
    else if (openGroup) actions.showGroupPage(null);
    else onClose();
  }

  const layers = (
    <View style={[StyleSheet.absoluteFill, styles.clipped]}>
      <EditorScreen
        editor={editor}
        covered={Boolean(openGroup || inner)}
        onDismiss={onClose}
        onRemove={removeOrDismiss}
        onQuantityChange={nested ? undefined : actions.setQuantity}
        renderSummary={(height) => (
          <SummaryPanel
            height={height}
            editor={editor}
            finishLabel={nested || edited ? 'Done' : 'Add to tab'}
            onFinish={completeConfiguration}
            onEditNote={() => setSheet('note')}
            onEditDiscount={nested ? undefined : () => setSheet('discount')}
          />
        )}
      />
      {openGroup && <GroupPage editor={editor} group={openGroup} covered={inner !== null} />}
      {inner && (
        <TweakEditor
          key={state.openNestedId}
          nested
          item={inner.item}
          itemsById={state.itemsById}
          initialDraft={inner.line}
          currency={currency}
          onAdd={actions.saveNestedItem}
          onClose={actions.closeNestedItem}
        />
      )}
      <ItemNoteEditor
        visible={sheet === 'note'}
        initialValue={state.note}
        onSave={actions.setNote}
        onClose={() => setSheet(null)}
      />
      <ItemDiscountEditor
        {...editorTotals(state)}
        visible={sheet === 'discount'}
        currency={currency}
        initialValue={state.discount}
        onSave={actions.setDiscount}
        onClose={() => setSheet(null)}
      />
    </View>
  );

  if (nested) return layers;
  return (
    <PosModal visible custom onClose={closeTopLayer}>
      {layers}
    </PosModal>
  );
}

const styles = StyleSheet.create({ clipped: { overflow: 'hidden' } });
