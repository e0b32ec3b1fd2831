/*
 * Holds the drawer's default width and the timing of its slide, in milliseconds; leaving is
 * quicker than entering.
 */
import { Easing } from 'react-native-reanimated';

export const POS_SIDE_DRAWER_WIDTH = 350;
export const POS_SIDE_DRAWER_ENTRANCE_DURATION = 520;
export const POS_SIDE_DRAWER_EXIT_DURATION = 360;
export const posSideDrawerEntranceEasing = Easing.bezier(0.32, 0.72, 0, 1);
export const posSideDrawerExitEasing = Easing.bezier(0.32, 0, 0.67, 0);
