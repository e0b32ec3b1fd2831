import { Easing } from 'react-native-reanimated';
import { POS_SIDE_DRAWER_ENTRANCE_DURATION, posSideDrawerEntranceEasing } from '@/ui/drawer/drawerMotion';

// The editor and its sheets come in as the side drawers do.
export const ENTRANCE_MS = POS_SIDE_DRAWER_ENTRANCE_DURATION;
export const STAGE_SWITCH_MS = 360;

export const settling = (duration: number) => ({ duration, easing: posSideDrawerEntranceEasing });
export const fading = (duration: number) => ({ duration, easing: Easing.linear });
