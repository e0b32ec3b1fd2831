import { chunk } from '@/lib/collections';
import type { Size } from '@/lib/geometry';
import {
  type ConfigurableItem,
  type ConfigurableModifierGroup,
  type ConfigurableVariationGroup,
  itemUsesQuickModifierFirstFlow,
  type ModifierOption,
  type TweakKeyword,
  type VariationOption,
} from '@/menu/model/configurableItem';
import type { KeywordPlacement } from '@/menu/model/menuSnapshot';
import { optionPrice } from './editorPricing';
import { type EditorStage, type EditorState, editorGroups } from './editorState';
import {
  groupModifierOptions,
  itemKeywords,
  offeredQuickOptions,
  type QuickModifierGroup,
} from './tweakRules';

export const HEADER_HEIGHT = 60;
export const COLUMN_HEADER_HEIGHT = 40;
export const KEY_HEIGHT = 60;
export const KEY_ROW_GAP = 10;
export const LEVER_HEIGHT = 75;
export const LEVER_MARGIN = 8;
export const DECK_PADDING = 14;

const MIN_OPTION_ROW = 60;
const MIN_MODIFIER_ROW = 75;
const MIN_MODIFIER_COLUMN = 260;
const MAX_COLUMNS_IN_VIEW = 4;
/** The least that shows of the next column, as a share of its width. */
const PEEK = 0.2;
const SURFACE_BORDERS = 2;
const PLACEMENTS: KeywordPlacement[] = ['prepend', 'standalone', 'append'];

export type DeckRows = {
  variationGroups: ConfigurableVariationGroup[];
  keywordRows: TweakKeyword[][];
  count: number;
};

/**
 * Variations are keys in the quick-modifier-first flow, and columns otherwise. In a short window the keywords share
 * one row: a row for each placement would leave the options and the summary no room.
 */
export function deckRows(item: ConfigurableItem, isShortWindow: boolean): DeckRows {
  const variationGroups = itemUsesQuickModifierFirstFlow(item)
    ? item.variationGroups.filter((group) => group.options.length > 0)
    : [];
  const byPlacement = PLACEMENTS.map((placement) =>
    itemKeywords(item).filter((keyword) => keyword.placement === placement),
  );
  const keywordRows = (isShortWindow ? [byPlacement.flat()] : byPlacement).filter((row) => row.length > 0);
  return { variationGroups, keywordRows, count: variationGroups.length + keywordRows.length };
}

/** Stands in until the deck has been measured. */
export function estimatedDeckHeight(keyRows: number, bottomInset: number): number {
  const keys = keyRows * (KEY_HEIGHT + KEY_ROW_GAP);
  return DECK_PADDING + keys + LEVER_MARGIN + LEVER_HEIGHT + Math.max(DECK_PADDING, bottomInset);
}

/** As many rows as fit, stretched to fill the column exactly. */
function fitRows(contentHeight: number, minimum: number) {
  const room = contentHeight - COLUMN_HEADER_HEIGHT;
  const count = Math.max(1, Math.floor(room / minimum));
  return { count, height: Math.max(minimum, room / count) };
}

export function editorLayout(window: Size, topInset: number, deckHeight: number) {
  const contentHeight = Math.max(
    100,
    window.height - deckHeight - HEADER_HEIGHT - topInset - SURFACE_BORDERS,
  );
  const summaryWidth = Math.max(390, Math.min(460, 0.32 * window.width));
  return {
    contentHeight,
    summaryWidth,
    gridWidth: window.width - summaryWidth,
    optionRows: fitRows(contentHeight, MIN_OPTION_ROW),
    modifierRows: fitRows(contentHeight, MIN_MODIFIER_ROW),
  };
}

export type EditorLayout = ReturnType<typeof editorLayout>;

export function columnWidth(stage: EditorStage, columnCount: number, gridWidth: number): number {
  const narrowest = stage === 'tweaks' ? 0 : MIN_MODIFIER_COLUMN;
  const inView = Math.min(MAX_COLUMNS_IN_VIEW, gridWidth / narrowest);
  if (columnCount <= inView) return gridWidth / Math.max(columnCount, 1);
  // Were whole columns to fill the view, nobody would look for more.
  return gridWidth / (inView % 1 < PEEK ? Math.floor(inView) - 0.5 : inView);
}

/** A long group runs on over several columns. */
type Column<Kind, Group, Option> = {
  kind: Kind;
  key: string;
  group: Group;
  options: Option[];
  isFirst: boolean;
  isLast: boolean;
};

export type QuickColumn = Column<'quick', QuickModifierGroup, ModifierOption>;
export type VariationColumn = Column<'variation', ConfigurableVariationGroup, VariationOption>;
export type ModifierColumn = Column<'modifier', ConfigurableModifierGroup, ModifierOption>;
export type EditorColumn = QuickColumn | VariationColumn | ModifierColumn;

function cutIntoColumns<const Kind, Group extends { id: string }, Option>(
  kind: Kind,
  group: Group,
  options: Option[],
  rows: number,
): Column<Kind, Group, Option>[] {
  return chunk(options, rows).map((part, index, parts) => ({
    kind,
    key: `${group.id}:${index}`,
    group,
    options: part,
    isFirst: index === 0,
    isLast: index === parts.length - 1,
  }));
}

function modifierColumns(
  state: EditorState,
  group: ConfigurableModifierGroup,
  rows: number,
): ModifierColumn[] {
  if (group.collapseModifiers) return cutIntoColumns('modifier', group, group.options, Infinity);
  const costs = (option: ModifierOption) => Number(optionPrice(state, group, option) !== 0);
  const freeFirst = [...group.options].sort((a, b) => costs(a) - costs(b));
  return cutIntoColumns('modifier', group, freeFirst, rows);
}

export function stageColumns(state: EditorState, { optionRows, modifierRows }: EditorLayout): EditorColumn[] {
  if (state.stage === 'tweaks') {
    const groups = groupModifierOptions(offeredQuickOptions(state));
    return groups.flatMap((group) => cutIntoColumns('quick', group, group.options, optionRows.count));
  }
  const variationGroups = itemUsesQuickModifierFirstFlow(state.item) ? [] : state.item.variationGroups;
  return [
    ...variationGroups.flatMap((group) =>
      cutIntoColumns('variation', group, group.options, optionRows.count),
    ),
    ...editorGroups(state).flatMap((group) => modifierColumns(state, group, modifierRows.count)),
  ];
}
