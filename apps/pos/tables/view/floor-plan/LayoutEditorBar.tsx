import type { FloorPlan } from '@/floor/data/plan/floorPlan';
import { findShape, findTable } from '@/floor/model/floorRecords';
import { DiscardLayoutModal } from '@/floor/view/toolbar/DiscardLayoutModal';
import { LayoutToolbar } from '@/floor/view/toolbar/LayoutToolbar';
import { useStore } from '@/lib/useStore';
import { useBackPress } from '@/ui/screens/useBackPress';

/** Takes the header's place while the layout is being edited, and asks before that is left. */
export function LayoutEditorBar({ plan: { store, editor } }: { plan: FloorPlan }) {
  const state = useStore(store);
  const { document, selectedId, busy } = state;
  useBackPress(editor.askToDiscard);

  return (
    <>
      <LayoutToolbar
        table={document ? findTable(document.room, selectedId) : undefined}
        shapeId={document ? findShape(document.room, selectedId)?.id : undefined}
        selectedPointCount={state.selectedPointCount}
        drawing={state.drawing}
        canUndo={!!document?.past.length}
        canRedo={!!document?.future.length}
        disabled={busy || state.loading}
        onAdd={editor.add}
        onLabel={editor.relabel}
        onSeating={editor.setSeating}
        onDelete={editor.remove}
        onUndo={editor.undo}
        onRedo={editor.redo}
        onDrawingAction={editor.commandDrawing}
        onSave={editor.save}
        onExit={editor.askToDiscard}
      />
      {state.discardAsked && (
        <DiscardLayoutModal
          busy={busy}
          error={state.discardError}
          onConfirm={editor.discard}
          onClose={editor.keepEditing}
        />
      )}
    </>
  );
}
