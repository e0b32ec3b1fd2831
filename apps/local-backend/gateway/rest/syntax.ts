import { Refusal } from '../refusal';

const MAX_NESTING = 8;

export const malformed = (what: string, text: string) =>
  new Refusal(400, `Failed to parse ${what} (${text.slice(0, 200)})`, 'PGRST100');

/** Splits at the commas that stand outside brackets and double quotes. */
export function splitList(text: string): string[] {
  if (text === '') return [];
  const parts: string[] = [];
  let start = 0;
  let depth = 0;
  let quoted = false;
  for (let at = 0; at < text.length; at++) {
    const character = text.charAt(at);
    if (quoted && character === '\\') at++;
    else if (character === '"') quoted = !quoted;
    else if (quoted) continue;
    else if ('({'.includes(character)) depth++;
    else if (')}'.includes(character)) depth--;
    else if (character === ',' && depth === 0) {
      parts.push(text.slice(start, at));
      start = at + 1;
    }
    if (depth < 0 || depth > MAX_NESTING) throw malformed('list', text);
  }
  if (quoted || depth > 0) throw malformed('list', text);
  return [...parts, text.slice(start)];
}

/** The entries of `(a,b,c)`. */
export function bracketedList(text: string): string[] {
  if (!text.startsWith('(') || !text.endsWith(')')) throw malformed('list', text);
  return splitList(text.slice(1, -1));
}

export const unquote = (text: string) =>
  /^".*"$/s.test(text) ? text.slice(1, -1).replace(/\\(.)/gs, '$1') : text;
