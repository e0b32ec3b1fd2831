/*
 * Defines the navigation entries and groups them into strips of tabs, each strip holding the full
 * items for rendering and their bare numbers for worklets. Settings belongs to no strip but is
 * part of the full list, through which the selection hook turns an index into a screen and back.
 */
import { CalendarBlankIcon } from 'phosphor-react-native/src/icons/CalendarBlank';
import { CallBellIcon } from 'phosphor-react-native/src/icons/CallBell';
import { CardholderIcon } from 'phosphor-react-native/src/icons/Cardholder';
import { CheckSquareIcon } from 'phosphor-react-native/src/icons/CheckSquare';
import { GearFineIcon } from 'phosphor-react-native/src/icons/GearFine';
import type { ComponentType } from 'react';
import { isFloorScreen, type MainScreenId } from '@/session/model/mainScreens';
import { RestaurantIcon } from '@/ui/icons/RestaurantIcon';
import type { TabMetrics } from '../model/navigationGeometry';

export interface NavigationItem extends TabMetrics {
  id: MainScreenId;
  label: string;
  Icon: ComponentType<{ color: string; size: number }>;
}

/**
 * Each index must equal the entry's position in allNavigationItems, as the selection hook uses it
 * both to look up the item and to place its weight.
 */
const navigationItems: NavigationItem[] = [
  { index: 0, id: 'restaurant', label: 'Order taking', Icon: CallBellIcon, selectedWidth: 151 },
  { index: 1, id: 'restaurant-floor', label: 'Restaurant', Icon: RestaurantIcon, selectedWidth: 135 },
  { index: 2, id: 'reservations', label: 'Reservations', Icon: CalendarBlankIcon, selectedWidth: 151 },
  { index: 3, id: 'kds', label: 'Expedite', Icon: CheckSquareIcon, selectedWidth: 124 },
  { index: 4, id: 'transactions', label: 'Transactions', Icon: CardholderIcon, selectedWidth: 151 },
];

export const settingsItem: NavigationItem = {
  index: 5,
  id: 'settings',
  label: 'Settings',
  Icon: GearFineIcon,
  selectedWidth: 116,
};

/**
 * Settings has index 5 and so must come last, after the five tabs.
 */
export const allNavigationItems = [...navigationItems, settingsItem];

/** Only the numbers of an entry go to the UI thread; its icon cannot. */
export const metricsOf = ({ index, selectedWidth }: NavigationItem): TabMetrics => ({ index, selectedWidth });

const strip = (items: NavigationItem[]) => ({ items, metrics: items.map(metricsOf) });

export const ALL_TABS = strip(navigationItems);
/**
 * Filtering leaves the indices untouched, so they may have gaps and are not positions within this
 * strip.
 */
export const TABS_WITHOUT_FLOOR = strip(navigationItems.filter(({ id }) => !isFloorScreen(id)));
