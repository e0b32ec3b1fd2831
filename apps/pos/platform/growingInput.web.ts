import type { TextStyle } from 'react-native';

export const growingInput = { fieldSizing: 'content' } as TextStyle;
