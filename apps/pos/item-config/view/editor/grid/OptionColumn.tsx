import { View } from 'react-native';
import { requiredSelectionMinimum } from '@/menu/model/configurableItem';
import type {
  EditorColumn,
  EditorLayout,
  ModifierColumn,
  QuickColumn,
  VariationColumn,
} from '../../../model/editor/editorLayout';
import { effectivePrice } from '../../../model/editor/editorPricing';
import { isVariationChosen } from '../../../model/editor/editorState';
import { modifierRowState } from '../../../model/editor/modifierRow';
import { groupCount, groupRuleText } from '../../../model/editor/modifierRules';
import { appliedKeyword, hasTweak, NO_KEYWORD } from '../../../model/editor/tweakRules';
import { ModifierOptionRow } from '../rows/ModifierOptionRow';
import { QuickModifierOptionRow } from '../rows/QuickModifierOptionRow';
import { useRowStyles } from '../rows/rowStyles';
import { VariationOptionRow } from '../rows/VariationOptionRow';
import type { Editor } from '../useEditorState';
import { CollapsedGroup } from './CollapsedGroup';
import { ColumnHeader } from './ColumnHeader';

interface ColumnProps<Column> {
  editor: Editor;
  measures: EditorLayout;
  column: Column;
}

/** Carries the column's edge on below its last row. */
function Filler() {
  return <View style={useRowStyles().filler} />;
}

function QuickOptions({ editor: { state, actions, currency }, measures, column }: ColumnProps<QuickColumn>) {
  return (
    <>
      <ColumnHeader isFirst={column.isFirst} isLast={column.isLast} title={column.group.title} />
      {column.options.map((option) => (
        <QuickModifierOptionRow
          key={option.assignmentId}
          option={option}
          appliedTweak={appliedKeyword(state, option.modifierId)}
          plainSelected={hasTweak(state, NO_KEYWORD, option.modifierId)}
          optionPrice={effectivePrice(state, option)}
          currency={currency}
          height={measures.optionRows.height}
          actions={actions}
        />
      ))}
      <Filler />
    </>
  );
}

function VariationOptions({
  editor: { state, actions, currency },
  measures,
  column,
}: ColumnProps<VariationColumn>) {
  return (
    <>
      <ColumnHeader
        isFirst={column.isFirst}
        isLast={column.isLast}
        title={column.group.title}
        rule="Select one"
      />
      {column.options.map((option) => (
        <VariationOptionRow
          key={option.id}
          groupId={column.group.id}
          option={option}
          selected={isVariationChosen(state, option)}
          currency={currency}
          height={measures.optionRows.height}
          actions={actions}
        />
      ))}
      <Filler />
    </>
  );
}

function ModifierOptions({ editor, measures, column }: ColumnProps<ModifierColumn>) {
  const { state, actions, currency } = editor;
  const { group } = column;
  const minimum = requiredSelectionMinimum(group);
  const choice = groupCount(state, group) < minimum ? 'missing' : 'made';
  return (
    <>
      <ColumnHeader
        isFirst={column.isFirst}
        isLast={column.isLast}
        title={[group.title, group.subtitle].filter(Boolean).join(' ')}
        rule={groupRuleText(group)}
        requiredChoice={minimum > 0 ? choice : undefined}
      />
      {group.collapseModifiers ? (
        <CollapsedGroup editor={editor} group={group} />
      ) : (
        <>
          {column.options.map((option) => (
            <ModifierOptionRow
              key={option.assignmentId}
              {...modifierRowState(state, group, option, currency)}
              height={measures.modifierRows.height}
              actions={actions}
            />
          ))}
          <Filler />
        </>
      )}
    </>
  );
}

export function OptionColumn({ column, ...shared }: ColumnProps<EditorColumn>) {
  switch (column.kind) {
    case 'quick':
      return <QuickOptions {...shared} column={column} />;
    case 'variation':
      return <VariationOptions {...shared} column={column} />;
    case 'modifier':
      return <ModifierOptions {...shared} column={column} />;
  }
}
