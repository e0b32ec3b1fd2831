function words(text: string): string {
  return text
    .toLocaleLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}

function titleIncludesVariation(title: string, variation: string): boolean {
  const wanted = words(variation);
  return wanted !== '' && ` ${words(title)} `.includes(` ${wanted} `);
}

/** Puts the variations in front of the title, in their order, except those it already names. */
export function titleWithVariations(title: string, variations: string[]): string {
  return variations.reduceRight((built, given) => {
    const variation = given.trim().replace(/(\d)(?:''|’’|″)/g, '$1"');
    return !variation || titleIncludesVariation(built, variation) ? built : `${variation} ${built}`;
  }, title);
}

/** A variation that was deleted since never stops the ticket: the kitchen is told to look it up. */
export const missingVariation = (groupTitle?: string): string =>
  `${groupTitle || 'Option'}: selection unavailable - check original order`;
