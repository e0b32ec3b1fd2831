import { ListIcon } from 'phosphor-react-native/src/icons/List';
import { useState } from 'react';
import { useWindowDimensions } from 'react-native';
import { DragScrollView } from '@/platform/scrolling';
import { Pressable } from '@/ui/buttons/Pressable';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { SmallText, Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { menuScheduleLabel } from '../../model/menuScheduleLabel';
import type { MenuView } from '../../model/menuViews';
import { RAIL_INSET, RAIL_ROW, RAIL_ROW_PADDING } from './railMetrics';

export interface MenuSwitcherProps {
  menus: readonly MenuView[];
  selectedMenuId: string | null;
  onMenuChange(menuId: string): void;
}

function MenuChooser({ menus, selectedMenuId, onMenuChange }: MenuSwitcherProps) {
  const styles = useStyles();
  const maxHeight = Math.max(120, useWindowDimensions().height - 96);
  return (
    <PosModalPanel style={[styles.panel, { maxHeight }]}>
      <DragScrollView role="radiogroup" accessibilityLabel="Choose menu" contentContainerStyle={styles.list}>
        {menus.map(({ id, title, schedules, timezone }) => (
          <Pressable
            key={id}
            role="radio"
            aria-checked={id === selectedMenuId}
            onPress={() => onMenuChange(id)}
            style={[layout.row, styles.choice, id === selectedMenuId && styles.chosen]}
          >
            <Text size={16} weight="medium" style={layout.shrink}>
              {title}
            </Text>
            <SmallText align="right" style={layout.fill}>
              {menuScheduleLabel(schedules, timezone)}
            </SmallText>
          </Pressable>
        ))}
      </DragScrollView>
    </PosModalPanel>
  );
}

/** The current menu's title, which opens the list of menus. */
export function MenuSwitcher({ menus, selectedMenuId, onMenuChange }: MenuSwitcherProps) {
  const { colors } = useTheme();
  const styles = useStyles();
  const [choosing, setChoosing] = useState(false);
  const title = (menus.find(({ id }) => id === selectedMenuId) ?? menus[0])?.title ?? 'Menu';

  function choose(menuId: string) {
    onMenuChange(menuId);
    setChoosing(false);
  }

  return (
    <>
      <Touchable
        aria-label={`Current menu: ${title}`}
        accessibilityHint="Opens menu selection"
        onPress={() => setChoosing(true)}
        style={[layout.row, styles.switcher]}
      >
        <ListIcon size={24} color={colors.iconColor} />
        <Text size={16} weight="semibold" numberOfLines={1} style={layout.fill}>
          {title}
        </Text>
      </Touchable>
      <PosModal visible={choosing} onClose={() => setChoosing(false)}>
        <MenuChooser menus={menus} selectedMenuId={selectedMenuId} onMenuChange={choose} />
      </PosModal>
    </>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  switcher: { ...RAIL_ROW, marginLeft: RAIL_INSET, paddingHorizontal: RAIL_ROW_PADDING, gap: 12 },
  panel: { width: 500, maxWidth: '100%' },
  list: { padding: 8 },
  choice: { minHeight: 60, paddingHorizontal: 16, gap: 16, borderRadius: 14 },
  chosen: { backgroundColor: colors.navigationSelectedBackground },
}));
