// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { buildConfigurableItems } from '@/menu/model/buildConfigurableItems';
import { snapshotOf } from '@/menu/testing/menuFixtures';
import { renderUi } from '@/ui/testing/renderUi';
import { openEditor } from '../../../model/editor/editorLine';
import { modifierRowState } from '../../../model/editor/modifierRow';
import { updateModifier } from '../../../model/editor/modifierRules';
import type { EditorActions } from '../useEditorState';
import { ModifierOptionRow } from './ModifierOptionRow';

it('takes a dish off again that was chosen by mistake, also where several of one are allowed', () => {
  const menu = snapshotOf();
  const modifierGroups = menu.modifierGroups.map((row) => ({ ...row, allow_multiple_per_modifier: true }));
  const itemsById = buildConfigurableItems({ ...menu, modifierGroups });
  const item = itemsById.get('Pizza night for two')!;
  const group = item.modifierGroups[0]!;
  const option = group.options[0]!;
  const chosen = updateModifier(openEditor({ item, itemsById }), group, option, 1);
  const actions = { updateModifier: vi.fn() } as unknown as EditorActions;
  const row = modifierRowState(chosen, group, option, 'GBP');
  renderUi(<ModifierOptionRow {...row} actions={actions} height={60} />);
  fireEvent.click(screen.getByRole('button', { name: `Select ${option.title}` }));
  expect(actions.updateModifier).toHaveBeenCalledWith(group, option, 0);
});
