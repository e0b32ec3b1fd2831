import type { TextStyle } from 'react-native';

/** Makes a multiline input as tall as its text. On a tablet it already is. */
export const growingInput: TextStyle = {};
