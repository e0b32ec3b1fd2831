/*
 * Keeps one editor for as long as the canvas is mounted. Changed props reach it from effects after
 * the render, and changes in its store render the hook again. Point counts and prompts go to the
 * host from there, while the scene takes the returned state and uses finishedDrags to tell that a
 * drag's result has arrived.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { useStore } from '@/lib/useStore';
import { useErrorToast } from '@/ui/notices/useErrorToast';
import { useStableCallback } from '@/ui/useStableCallback';
import { createCanvasEditor } from '../../data/canvas/canvasEditor';
import { validPoints } from '../../data/canvas/editorCore';
import { findShape } from '../../model/floorRecords';
import { nearestPathPoint } from '../drawing/canvasGeometry';
import type { FloorCanvasProps } from './floorCanvasProps';

const PROMPTS = ['Tap to place the first point', 'Tap to place the second point'];

/** Runs when the value becomes another, and not at mount. */
function useOnChange<Value>(value: Value, react: (value: Value) => void) {
  const seen = useRef(value);
  const onChange = useStableCallback(react);
  useEffect(() => {
    if (seen.current === value) return;
    seen.current = value;
    onChange(value);
  }, [value, onChange]);
}

/** Joins the canvas's editor to its host: commands and selection come in, progress and errors go out. */
export function useCanvasEditor(props: FloorCanvasProps) {
  const { room, selectedId, editing, editShapePoints, onDrawingChange, onPointSelectionChange } = props;
  // The editor is created once, so it reads props through this callback; a captured object would
  // stay that of the first render.
  const latestProps = useStableCallback(() => props);
  const [editor] = useState(() => createCanvasEditor(latestProps, nearestPathPoint));
  const { drawing, redoPoints, pointSelection, error, finishedDrags } = useStore(editor.store);
  const editedShape = editShapePoints ? findShape(room, selectedId) : undefined;
  const pointIndices = useMemo(() => validPoints(editedShape, pointSelection), [editedShape, pointSelection]);

  useErrorToast(error);
  useOnChange(props.drawingCommand, (command) => command && editor.obey(command));
  useOnChange(selectedId, editor.selectionChanged);
  // Runs on entering as well as on leaving edit mode.
  useOnChange(editing, editor.cancelDrawing);
  useOnChange(editShapePoints, editor.clearPoints);

  const active = drawing !== null;
  // Null and an empty drawing both count 0, so active is reported beside it.
  const count = drawing?.length ?? 0;
  const redoCount = redoPoints.length;
  useEffect(
    () => onDrawingChange?.({ active, count, redoCount }),
    [onDrawingChange, active, count, redoCount],
  );
  useEffect(
    () => onPointSelectionChange?.(pointIndices.length),
    [onPointSelectionChange, pointIndices.length],
  );
  // With 0 points the first prompt is due, with 1 the second, and from 2 on none. The value then
  // becomes undefined, so a later drawing prompts afresh.
  useOnChange(active ? PROMPTS[count] : undefined, (prompt) => prompt && props.onDrawingPrompt?.(prompt));

  return { editor, drawing, pointIndices, finishedDrags };
}

export type CanvasEditing = ReturnType<typeof useCanvasEditor>;
