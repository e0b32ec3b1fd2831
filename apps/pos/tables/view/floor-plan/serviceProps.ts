import { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import type { TableService } from '../../data/service/tableService';
import type { TableSession } from '../../model/tableSession';

export const TABLE_DRAWER_WIDTH = 400;
/** The floor's header and the drawer's, which continue each other. */
export const SERVICE_HEADER_HEIGHT = 65;

export interface ServiceProps {
  service: TableService;
  sessions: TableSession[];
  /** From 0, while the drawer is away, to 1. */
  drawerProgress: SharedValue<number>;
}

/** Keeps a view clear of the drawer as that slides. */
export function useDrawerClearance(drawerProgress: SharedValue<number>) {
  return useAnimatedStyle(() => ({ marginRight: TABLE_DRAWER_WIDTH * drawerProgress.value }));
}
