/*
 * Draws the settings heading with the build label, a scrolling row of tabs, and the page of the
 * chosen tab. The choice is local state, so a newly mounted screen opens on the first tab. The
 * page sits in a view keyed by restaurant id and tab label: when either changes, the old page is
 * unmounted, and no state inside it carries over to another location.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useTill } from '@/session/view/useTill';
import { layout } from '@/ui/layout';
import { SETTINGS_MARGIN } from '@/ui/settings/SettingsPage';
import { Text } from '@/ui/Text';
import { UnderlinedTab } from '@/ui/tabs/UnderlinedTab';
import { themedStyles } from '@/ui/theme/themedStyles';
import { PosBuildLabel } from './PosBuildLabel';
import { SETTINGS_TABS } from './settingsTabs';

/** The settings of this device and of its location, a tab for each topic. */
export function SettingsScreen() {
  const { restaurant } = useTill();
  const styles = useStyles();
  // Holds the tab object itself, since the selected tab is found by identity.
  const [chosen, choose] = useState(SETTINGS_TABS[0]);

  return (
    <View style={layout.fill}>
      <View style={styles.header}>
        <Text role="heading" size={28} weight="semibold">
          Settings
        </Text>
        <PosBuildLabel size={12} color="secondaryText" />
        <ScrollView
          horizontal
          role="tablist"
          accessibilityLabel="Settings"
          showsHorizontalScrollIndicator={false}
          contentContainerStyle={styles.tabs}
        >
          {SETTINGS_TABS.map((tab) => (
            <UnderlinedTab
              key={tab.label}
              label={tab.label}
              selected={tab === chosen}
              onPress={() => choose(tab)}
            />
          ))}
        </ScrollView>
      </View>
      <View key={`${restaurant.id} ${chosen.label}`} style={layout.fill}>
        {chosen.page}
      </View>
    </View>
  );
}

/**
 * The header's margin lies outside its border, so the line below the tabs stops short of the
 * screen's edges.
 */
const useStyles = themedStyles(({ colors }) => ({
  header: {
    gap: 4,
    marginHorizontal: SETTINGS_MARGIN,
    paddingTop: 28,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: colors.tabHeaderBorder,
  },
  tabs: { gap: 28, paddingTop: 8 },
}));
