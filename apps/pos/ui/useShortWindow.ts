import { useWindowDimensions } from 'react-native';

const FULL_SIZE_FROM = 720;

/** On a small tablet, a screen draws its parts closer together so that its buttons and errors stay on view. */
export const useShortWindow = (): boolean => useWindowDimensions().height < FULL_SIZE_FROM;
