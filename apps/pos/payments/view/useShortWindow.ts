import { useWindowDimensions } from 'react-native';

const FULL_SIZE_FROM = 720;

/** On a small tablet, the steps of a charge draw closer together so that their buttons and errors stay on view. */
export const useShortWindow = (): boolean => useWindowDimensions().height < FULL_SIZE_FROM;
