/*
 * Owns the editor's state and hands it out with the actions that change it. The rules imported
 * from the model are functions from a state to the next state; here they are bound to React's
 * setter, so components call them with just their own arguments. The hook opens the editor once
 * from its input and afterwards folds changes of the menu into the running state, which keeps the
 * user's edits going.
 */
import { type Dispatch, type SetStateAction, useMemo, useState } from 'react';
import type { ItemDiscount } from '@/tabs/model/itemDiscount';
import { type EditorInput, onMenu, openEditor, withOrderedOptions } from '../../model/editor/editorLine';
import type { EditorStage, EditorState } from '../../model/editor/editorState';
import { updateModifier } from '../../model/editor/modifierRules';
import { closeNestedItem, openNestedItem, saveNestedItem } from '../../model/editor/nestedEditing';
import {
  pressKeyword,
  removeOptionSelection,
  selectVariation,
  toggleOption,
} from '../../model/editor/tweakRules';

function bindActions(setState: Dispatch<SetStateAction<EditorState>>) {
  // Wraps a rule so that it runs inside a functional update. Two calls in the same event then
  // build on each other, where a captured state would lose the first.
  const bind =
    <Args extends unknown[]>(rule: (state: EditorState, ...args: Args) => EditorState) =>
    (...args: Args) =>
      setState((state) => rule(state, ...args));
  // A shallow merge: fields that are not named keep their values, and a named one is replaced
  // whole.
  const patch = (fields: Partial<EditorState>) => setState((state) => ({ ...state, ...fields }));

  return {
    updateModifier: bind(updateModifier),
    selectVariation: bind(selectVariation),
    pressKeyword: bind(pressKeyword),
    toggleOption: bind(toggleOption),
    removeOptionSelection: bind(removeOptionSelection),
    openNestedItem: bind(openNestedItem),
    saveNestedItem: bind(saveNestedItem),
    closeNestedItem: bind(closeNestedItem),
    clearKeyword: () => patch({ activeKeyword: null }),
    // Changing stage also drops the active keyword, so it cannot carry over into the next stage.
    showStage: (stage: EditorStage) => patch({ stage, activeKeyword: null }),
    // Builds a new object on every call, so seeking the same group twice still changes
    // soughtGroup's identity.
    bringIntoView: ({ id }: { id: string }) => patch({ soughtGroup: { id } }),
    showGroupPage: (openGroupId: string | null) => patch({ openGroupId }),
    setQuantity: (quantity: number) => patch({ quantity }),
    setNote: (note: string) => patch({ note }),
    setDiscount: (discount: ItemDiscount | null) => patch({ discount }),
  };
}

/** The same for the editor's whole life, so they never cause a row to redraw. */
export type EditorActions = ReturnType<typeof bindActions>;

/** What every part of the editor's screen is given. */
export interface Editor {
  state: EditorState;
  actions: EditorActions;
  currency: string;
}

export function useEditorState(input: EditorInput, currency: string): Editor {
  const { itemsById, initialDraft } = input;
  // Memoised because the check below compares by identity: a new item on every render would count
  // as a menu change each time.
  const item = useMemo(() => withOrderedOptions(input.item, initialDraft), [input.item, initialDraft]);
  const [state, setState] = useState(() => openEditor({ ...input, item }));
  // The lazy initialiser binds the actions once; setState is stable, so they never go stale.
  const [actions] = useState(() => bindActions(setState));

  // Updating during render makes React start again with the new state before it renders the
  // children. The state from onMenu must hold these same two references, or the condition would
  // stay true and the render would loop.
  if (item !== state.item || itemsById !== state.itemsById) setState(onMenu(state, item, itemsById));
  return { state, actions, currency };
}
