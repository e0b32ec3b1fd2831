import { TicketIcon } from 'phosphor-react-native/src/icons/Ticket';
import { type ComponentProps, memo, type ReactNode } from 'react';
import { View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import Animated from 'react-native-reanimated';
import { Pressable } from '@/ui/buttons/Pressable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import type { CategoryView } from '../../model/menuViews';
import { MenuSwitcher, type MenuSwitcherProps } from './MenuSwitcher';
import { type RailEntry, RailList } from './RailList';
import { CATEGORY_RAIL_WIDTH, RAIL_INSET, RAIL_ROW } from './railMetrics';
import { type RailPage, useRailPager } from './useRailPager';

interface CategoryRailProps extends MenuSwitcherProps {
  page: RailPage;
  onPageChange(page: RailPage): void;
  categories: readonly CategoryView[];
  selectedCategoryId: string | null;
  onCategoryChange(categoryId: string): void;
  campaigns: readonly RailEntry[];
  selectedCampaignId: string | null;
  onCampaignChange(campaignId: string): void;
}

interface PageProps {
  shown: boolean;
  motion: ComponentProps<typeof Animated.View>['style'];
  children: ReactNode;
}

const PAGES = [
  { page: 'categories', label: 'Categories' },
  { page: 'campaigns', label: 'Deals' },
] as const;

const categoryEntry = (category: CategoryView) => ({
  ...category,
  subtitle: `${category.itemCount} ${category.itemCount === 1 ? 'item' : 'items'}`,
});

/** Drawn into a texture, so a swipe moves a finished picture. */
function Page({ shown, motion, children }: PageProps) {
  const styles = useStyles();
  return (
    <Animated.View
      aria-hidden={!shown}
      pointerEvents={shown ? 'auto' : 'none'}
      renderToHardwareTextureAndroid
      style={[styles.page, motion]}
    >
      {children}
    </Animated.View>
  );
}

function NoDeals() {
  const { colors } = useTheme();
  return (
    <View style={[layout.centered, useStyles().empty]}>
      <TicketIcon size={32} color={colors.secondaryText} />
      <Text weight="medium">No deals</Text>
      <Text size={13} color="secondaryText" align="center">
        {'No discounts or\ndeals yet'}
      </Text>
    </View>
  );
}

function PageDots({ page: shown, onPageChange }: Pick<CategoryRailProps, 'page' | 'onPageChange'>) {
  const styles = useStyles();
  return (
    <View role="tablist" style={styles.dots}>
      {PAGES.map(({ page, label }) => (
        <Pressable
          key={page}
          role="tab"
          aria-label={label}
          aria-selected={page === shown}
          onPress={() => onPageChange(page)}
          style={styles.dotButton}
        >
          <View style={[styles.dot, page === shown && styles.currentDot]} />
        </Pressable>
      ))}
    </View>
  );
}

/** The column beside the grid: the menu, then its categories or the deals. */
export const CategoryRail = memo(function CategoryRail(props: CategoryRailProps) {
  const { page, onPageChange, categories, campaigns } = props;
  const styles = useStyles();
  const pager = useRailPager(page, onPageChange);
  return (
    <View style={styles.rail}>
      <MenuSwitcher
        menus={props.menus}
        selectedMenuId={props.selectedMenuId}
        onMenuChange={props.onMenuChange}
      />
      <GestureDetector gesture={pager.swipe} touchAction="pan-y">
        <View collapsable={false} style={styles.pager}>
          <Page shown={page === 'campaigns'} motion={pager.dealsStyle}>
            {campaigns.length > 0 ? (
              <RailList
                label="Deals"
                entries={campaigns}
                selectedId={props.selectedCampaignId}
                onSelect={props.onCampaignChange}
              />
            ) : (
              <NoDeals />
            )}
          </Page>
          <Page shown={page === 'categories'} motion={pager.categoriesStyle}>
            <RailList
              label="Categories"
              entries={categories.map(categoryEntry)}
              selectedId={props.selectedCategoryId}
              onSelect={props.onCategoryChange}
            />
          </Page>
        </View>
      </GestureDetector>
      <PageDots page={page} onPageChange={onPageChange} />
    </View>
  );
});

const useStyles = themedStyles(({ colors }) => ({
  rail: { flexGrow: 1, flexShrink: 1, width: CATEGORY_RAIL_WIDTH },
  pager: { flex: 1, overflow: 'hidden' },
  page: { position: 'absolute', top: 0, bottom: 0, left: RAIL_INSET, width: RAIL_ROW.width },
  empty: { flex: 1, gap: 4 },
  dots: { flexDirection: 'row', justifyContent: 'center', paddingLeft: RAIL_INSET },
  dotButton: { paddingHorizontal: 8, paddingVertical: 14 },
  dot: { width: 7, height: 7, borderRadius: 3.5, backgroundColor: colors.mutedIndicator },
  currentDot: { backgroundColor: colors.primaryText },
}));
