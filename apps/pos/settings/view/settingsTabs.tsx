import type { ReactElement } from 'react';
import { DeliverySettings } from '@/delivery/view/settings/DeliverySettings';
import { UsbPrinterSettings } from '@/printing/view/settings/UsbPrinterSettings';
import { GeneralSettings } from './general/GeneralSettings';

export interface SettingsTab {
  label: string;
  /** Mounted only while its tab is chosen. A `SettingsPage` gives it the screen's margins. */
  page: ReactElement;
}

/** The screen opens on the first. */
export const SETTINGS_TABS: [SettingsTab, ...SettingsTab[]] = [
  { label: 'General', page: <GeneralSettings /> },
  { label: 'Delivery settings', page: <DeliverySettings /> },
  { label: 'Printing', page: <UsbPrinterSettings /> },
];
