import { groupBy, uniqueBy } from '@/lib/collections';
import {
  type ConfigurableItem,
  isInStock,
  type ModifierOption,
  type TweakKeyword,
} from '@/menu/model/configurableItem';
import type { TweakSelection } from '@/tabs/model/tabDraftItem';
import { effectivePrice } from './editorPricing';
import type { EditorState } from './editorState';

/** The keyword id of a modifier that was chosen without one. */
export const NO_KEYWORD = '';

export type QuickModifierGroup = { id: string; title: string; options: ModifierOption[] };

const sourceGroupKey = (option: ModifierOption) => option.sourceGroupId ?? 'individual-modifiers';

export function itemKeywords(item: ConfigurableItem): TweakKeyword[] {
  return item.tweakGroups.flatMap((group) => group.keywords);
}

/** A keyword applies to the modifiers of its own group; without one, all can be chosen. */
function modifiersFor(item: ConfigurableItem, keyword: TweakKeyword | null | undefined): ModifierOption[] {
  return item.tweakGroups
    .filter((group) => !keyword || group.keywords.some(({ id }) => id === keyword.id))
    .flatMap((group) => group.modifiers);
}

export function offeredQuickOptions({ item, activeKeyword }: EditorState): ModifierOption[] {
  const inStock = modifiersFor(item, activeKeyword).filter(isInStock);
  return uniqueBy(inStock, (option) => `${sourceGroupKey(option)}:${option.modifierId}`);
}

export function groupModifierOptions(options: readonly ModifierOption[]): QuickModifierGroup[] {
  return Array.from(groupBy(options, sourceGroupKey), ([id, members]) => ({
    id,
    title: members[0]?.sourceGroupTitle ?? 'Individual modifiers',
    options: members,
  }));
}

function tweakPrice(
  state: EditorState,
  keyword: TweakKeyword | null | undefined,
  modifierId: string | null,
): number {
  if (keyword?.pricingMode === 'eliminate_modifier_cost') return 0;
  const option = modifiersFor(state.item, keyword).find((each) => each.modifierId === modifierId);
  const surcharge = keyword?.pricingMode === 'additional_cost' ? keyword.priceMinor : 0;
  return (option ? effectivePrice(state, option) : 0) + surcharge;
}

function tweakText({ label, placement }: TweakKeyword, title: string): string {
  const words = { prepend: [label, title], append: [title, label], standalone: [label] }[placement];
  return words.filter(Boolean).join(' ').trim();
}

export function hasTweak(state: EditorState, keywordId: string, modifierId: string | null): boolean {
  return state.tweaks.some((tweak) => tweak.tweakId === keywordId && tweak.modifierId === modifierId);
}

export function removeOptionSelection(
  state: EditorState,
  keywordId: string,
  modifierId: string | null,
): EditorState {
  const tweaks = state.tweaks.filter(
    (tweak) => tweak.tweakId !== keywordId || tweak.modifierId !== modifierId,
  );
  return { ...state, tweaks };
}

function toggleTweak(state: EditorState, tweak: TweakSelection): EditorState {
  return hasTweak(state, tweak.tweakId, tweak.modifierId)
    ? removeOptionSelection(state, tweak.tweakId, tweak.modifierId)
    : { ...state, tweaks: [...state.tweaks, tweak] };
}

/** A standalone keyword is a choice by itself; any other waits for the options that it applies to. */
export function pressKeyword(state: EditorState, keyword: TweakKeyword): EditorState {
  if (keyword.placement !== 'standalone') {
    return { ...state, activeKeyword: state.activeKeyword?.id === keyword.id ? null : keyword };
  }
  return toggleTweak(state, {
    tweakId: keyword.id,
    modifierId: null,
    text: keyword.label.trim(),
    unitPriceMinor: tweakPrice(state, keyword, null),
  });
}

/** The keyword stays active, so it can be applied to several options in turn. */
export function toggleOption(state: EditorState, modifierId: string, title: string): EditorState {
  const keyword = state.activeKeyword;
  return toggleTweak(state, {
    tweakId: keyword?.id ?? NO_KEYWORD,
    modifierId,
    text: keyword ? tweakText(keyword, title) : title,
    unitPriceMinor: tweakPrice(state, keyword, modifierId),
    ...(keyword && { keywordLabel: keyword.label, keywordPlacement: keyword.placement }),
  });
}

/** The keyword that was last applied to a modifier. */
export function appliedKeyword(state: EditorState, modifierId: string): TweakKeyword | undefined {
  const last = state.tweaks.findLast(
    (tweak) => tweak.modifierId === modifierId && tweak.tweakId !== NO_KEYWORD,
  );
  return last && itemKeywords(state.item).find(({ id }) => id === last.tweakId);
}

/** A selection whose keyword or modifier has left the menu keeps the price that it was sold at. */
export function repriceTweaks(state: EditorState): EditorState {
  const keywords = itemKeywords(state.item);
  const tweaks = state.tweaks.map((tweak) => {
    const { tweakId, modifierId } = tweak;
    const keyword = keywords.find(({ id }) => id === tweakId);
    const isOnMenu =
      (keyword || tweakId === NO_KEYWORD) &&
      (!modifierId || modifiersFor(state.item, keyword).some((option) => option.modifierId === modifierId));
    return isOnMenu ? { ...tweak, unitPriceMinor: tweakPrice(state, keyword, modifierId) } : tweak;
  });
  return { ...state, tweaks };
}

export function selectVariation(state: EditorState, groupId: string, optionId: string): EditorState {
  if (state.variationChoices[groupId] === optionId) return state;
  return repriceTweaks({ ...state, variationChoices: { ...state.variationChoices, [groupId]: optionId } });
}
