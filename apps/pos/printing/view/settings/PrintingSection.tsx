/*
 * Wraps a settings section with the printing theme's divider colour and one shared gap of 16 for
 * its controls.
 */
import type { ReactNode } from 'react';
import { SettingsSection } from '@/ui/settings/SettingsSection';
import { usePrintingTheme } from '../controls/printingTheme';

const CONTROLS = { gap: 16 };

export function PrintingSection(props: { title: string; description: string; children: ReactNode }) {
  return <SettingsSection {...props} dividerColor={usePrintingTheme().divider} controlsStyle={CONTROLS} />;
}
