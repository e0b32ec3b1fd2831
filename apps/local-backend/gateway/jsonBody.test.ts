import { expect, test, vi } from 'vitest';
import { parseJson } from './jsonBody';

const brackets = '['.repeat(200);

test.each([{ note: brackets }, { note: `"${brackets}` }, { 'C:\\': brackets }, Array(200).fill([{}])])(
  'brackets in a text, or side by side, nest nothing: value %#',
  (value) => expect(parseJson(JSON.stringify(value))).toEqual(value),
);

// Millions of them fit into one request, and take the parser many seconds.
test('endless brackets are refused unparsed', () => {
  const parse = vi.spyOn(JSON, 'parse');
  expect([brackets, '{"a":'.repeat(200)].map(parseJson)).toEqual([undefined, undefined]);
  expect(parse).not.toHaveBeenCalled();
});
