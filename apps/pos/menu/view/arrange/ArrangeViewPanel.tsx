/*
 * Lays out the Arrange drawer: a tab strip on top, one tab's controls in a scroll view and a save
 * button below. It keeps only which tab is shown and which colour scheme was last applied; the
 * other values and callbacks come in as props and are spread into the tab on show.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { PosButton } from '@/ui/buttons/PosButton';
import { PosSideDrawer } from '@/ui/drawer/PosSideDrawer';
import { layout } from '@/ui/layout';
import { useBackPress } from '@/ui/screens/useBackPress';
import { UnderlinedTab } from '@/ui/tabs/UnderlinedTab';
import type { ColorScheme } from '../../model/palettes/automaticColors';
import { ColorsTab, type ColorsTabProps } from './ColorsTab';
import { EffectsTab, type EffectsTabProps } from './EffectsTab';
import { LayoutTab, type LayoutTabProps } from './LayoutTab';

/**
 * The order here is the order on screen, and TabName is derived from it.
 */
const TABS = ['Layout', 'Colors', 'Effects'] as const;
/**
 * Used for both the strip's own style and the height told to the drawer, which have to agree.
 */
const TAB_STRIP_HEIGHT = 46;

type TabName = (typeof TABS)[number];

/**
 * All but width, onBack and onSave is passed on to the tabs, so a prop added to a tab has to be
 * supplied by the drawer's owner too.
 */
export interface ArrangeViewPanelProps extends LayoutTabProps, ColorsTabProps, EffectsTabProps {
  width: number;
  onBack(): void;
  /** Answers whether the arrangement was saved. */
  onSave(): Promise<boolean>;
}

function TabStrip({ shown, onSelect }: { shown: TabName; onSelect(tab: TabName): void }) {
  return (
    <View role="tablist" style={styles.tabs}>
      {TABS.map((tab) => (
        <UnderlinedTab
          key={tab}
          label={tab}
          selected={tab === shown}
          onPress={() => onSelect(tab)}
          style={layout.fill}
        />
      ))}
    </View>
  );
}

/** The drawer of Arrange mode. It holds none of the arrangement. */
export function ArrangeViewPanel({ width, onBack, onSave, ...tabs }: ArrangeViewPanelProps) {
  const [tab, setTab] = useState<TabName>('Layout');
  // Kept here and not in ColorsTab, which unmounts when another tab is shown and would forget the
  // highlight.
  const [lastScheme, setLastScheme] = useState<ColorScheme | null>(null);
  useBackPress(onBack);

  // Replaces the callback of the same name for ColorsTab. It is written after the spread there, as
  // otherwise the one in tabs would win and no scheme would be highlighted.
  function applyAutomatic(scheme: ColorScheme) {
    setLastScheme(scheme);
    tabs.onApplyAutomatic(scheme);
  }

  async function save() {
    console.info('[Arrange] save button pressed');
    // An answer of false leaves the drawer open, with the arrangement still there to save again.
    if (await onSave()) onBack();
  }

  // The scroll view is keyed by tab, so switching tabs mounts a new one that starts at the top.
  return (
    <PosSideDrawer
      title="Edit item"
      width={width}
      animated={false}
      scrollable={false}
      onBack={onBack}
      // Back is ignored during a save, and has to work again after one that failed.
      openRequest={tabs.busy}
      headerRowHeight={44}
      headerBottomHeight={TAB_STRIP_HEIGHT}
      headerBottom={<TabStrip shown={tab} onSelect={setTab} />}
      footer={
        <View style={[styles.save, tabs.busy && styles.saving]}>
          <PosButton centered label={tabs.busy ? 'Saving…' : 'Save'} disabled={tabs.busy} onPress={save} />
        </View>
      }
    >
      <ScrollView key={tab} contentContainerStyle={styles.body} showsVerticalScrollIndicator={false}>
        {tab === 'Layout' && <LayoutTab {...tabs} />}
        {tab === 'Colors' && (
          <ColorsTab {...tabs} lastScheme={lastScheme} onApplyAutomatic={applyAutomatic} />
        )}
        {tab === 'Effects' && <EffectsTab {...tabs} />}
      </ScrollView>
    </PosSideDrawer>
  );
}

const styles = StyleSheet.create({
  tabs: { flexDirection: 'row', height: TAB_STRIP_HEIGHT },
  body: { gap: 24, paddingHorizontal: 5, paddingVertical: 20 },
  save: { height: 50 },
  saving: { opacity: 0.65 },
});
