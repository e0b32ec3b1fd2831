/*
 * Lays out settings sections in a scrolling column with the same margin on both sides.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { layout } from '../layout';

export const SETTINGS_MARGIN = 40;

/** The scrolling column of a settings tab's sections. */
export function SettingsPage({ children }: { children: ReactNode }) {
  // With `handled`, a tap on a control while the keyboard is open reaches that control instead of
  // just closing the keyboard.
  return (
    <ScrollView
      style={layout.fill}
      contentContainerStyle={styles.content}
      keyboardShouldPersistTaps="handled"
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ content: { paddingHorizontal: SETTINGS_MARGIN, paddingBottom: 40 } });
