import { groupBy, sumBy } from '@/lib/collections';
import type { TabDraftItemModifier, TweakSelection } from './tabDraftItem';

export type TweakSummary = { key: string; text: string; unitPriceMinor: number };

const SEPARATOR = ' · ';
const NOTHING_CHOSEN = 'Selections complete';

/** A nested item's choices as the one text that is stored with it. */
export function joinSummary(parts: readonly string[]): string {
  return parts.join(SEPARATOR) || NOTHING_CHOSEN;
}

export function withQuantity(title: string, quantity: number): string {
  return quantity > 1 ? `${title} × ${quantity}` : title;
}

/** One line per keyword: "No onion" and "No garlic" read "No onion, garlic". */
export function groupedTweakSummaries(selections: readonly TweakSelection[]): TweakSummary[] {
  const groups = groupBy(selections.entries(), ([index, { modifierId, tweakId }]) =>
    modifierId && tweakId ? tweakId : `standalone:${index}`,
  );
  return Array.from(groups, ([key, entries]) => {
    const members = entries.map(([, selection]) => selection);
    return { key, text: mergedText(members), unitPriceMinor: sumBy(members, (m) => m.unitPriceMinor) };
  });
}

function mergedText(members: readonly TweakSelection[]): string {
  const texts = members.map((member) => member.text);
  const storedLabel = members[0]?.keywordLabel;
  const label = storedLabel || sharedLeadingWords(texts);
  const placement = storedLabel ? members[0]?.keywordPlacement : 'prepend';

  if (texts.length > 1 && label) {
    const cut = label.length + 1;
    if (placement === 'prepend' && texts.every((text) => text.startsWith(`${label} `))) {
      return `${label} ${texts.map((text) => text.slice(cut)).join(', ')}`;
    }
    if (placement === 'append' && texts.every((text) => text.endsWith(` ${label}`))) {
      return `${texts.map((text) => text.slice(0, -cut)).join(', ')} ${label}`;
    }
  }
  return texts.join(', ');
}

/** Recovers the keyword of selections that were stored without its label. */
function sharedLeadingWords(texts: readonly string[]): string {
  const words = texts[0]?.split(' ') ?? [];
  while (words.length > 0 && !texts.every((text) => text.startsWith(`${words.join(' ')} `))) words.pop();
  return words.join(' ');
}

/** The lines of a nested item's summary, quick modifiers first. */
export function tweakFirstSummaryLines(summary: string, selections: readonly TweakSelection[]): string[] {
  const lines = summary.split(SEPARATOR).filter((line) => line && line !== NOTHING_CHOSEN);
  const tweakTexts = new Set([...selections, ...groupedTweakSummaries(selections)].map(({ text }) => text));
  return [...lines.filter((line) => tweakTexts.has(line)), ...lines.filter((line) => !tweakTexts.has(line))];
}

export function modifierSummaryLabel(
  groupTitle: string,
  groupSubtitle: string | null | undefined,
  optionTitle: string,
  quantity: number,
  withGroup = true,
): string {
  const group = [groupTitle.trim(), groupSubtitle?.trim()].filter(Boolean).join(' ');
  const option = withQuantity(optionTitle, quantity);
  return withGroup && group ? `${group}: ${option}` : option;
}

/** Takes the group title off a summary line whose group keeps it out of the kitchen. */
export function prepSummaryLine(line: string, modifiers: readonly TabDraftItemModifier[]): string {
  for (const { includeKeywordsInPrep, groupTitle, groupSubtitle } of modifiers) {
    if (includeKeywordsInPrep !== false) continue;
    for (const prefix of [[groupTitle, groupSubtitle].filter(Boolean).join(' '), groupTitle]) {
      if (prefix && line.startsWith(`${prefix}: `)) return line.slice(prefix.length + 2);
    }
  }
  return line;
}
