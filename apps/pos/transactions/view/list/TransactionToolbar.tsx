/*
 * Draws the controls above the table: search, filters, clearing, refresh and the choice of
 * columns. Filter values are read from the shown tab and changes go to the lists, so the one thing
 * kept here is which menu is open. A filter button opens its menu, where the choice is applied,
 * whereas clearing takes effect straight from the toolbar.
 */
import { ArrowsClockwiseIcon } from 'phosphor-react-native/src/icons/ArrowsClockwise';
import { CalendarBlankIcon } from 'phosphor-react-native/src/icons/CalendarBlank';
import { CreditCardIcon } from 'phosphor-react-native/src/icons/CreditCard';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { SlidersHorizontalIcon } from 'phosphor-react-native/src/icons/SlidersHorizontal';
import { XCircleIcon } from 'phosphor-react-native/src/icons/XCircle';
import { useState } from 'react';
import { View } from 'react-native';
import { layout } from '@/ui/layout';
import { themedStyles } from '@/ui/theme/themedStyles';
import { dateRangeText, NO_DATES } from '../../model/list/filterDates';
import { hasFilters, NO_FILTERS } from '../../model/list/tabState';
import { sentenceCase, titleCase } from '../../model/transactionText';
import { FilterButton } from '../controls/FilterButton';
import { TableButton } from '../controls/TableButton';
import { SearchBox } from './SearchBox';
import { type MenuId, type ToolbarContent, ToolbarMenu } from './ToolbarMenu';

/**
 * The rest is kept together as content because it goes on to ToolbarMenu unchanged; todayOnly is
 * taken out, as the menu does not need it.
 */
export function TransactionToolbar({ todayOnly, ...content }: ToolbarContent & { todayOnly: boolean }) {
  const styles = useStyles();
  // One value for the four menus, so two cannot be open at once. Null unmounts the menu, and
  // choices that were not applied go with it.
  const [menu, setMenu] = useState<MenuId | null>(null);
  const { lists, shown } = content;
  const { filters } = shown;
  // Clearing one filter sends just that filter, so clearing the statuses leaves the search and the
  // dates as they are. The date filter is left out under todayOnly, where the day is already
  // fixed. Refresh is disabled during a load, so a press cannot ask for another one on top.
  return (
    <View style={[layout.row, styles.toolbar]}>
      <SearchBox value={filters.search} onChange={(search) => lists.filter({ search })} />
      <FilterButton
        title="Status"
        Icon={PlusIcon}
        value={filters.statuses.map(sentenceCase).join(', ')}
        onPress={() => setMenu('status')}
        onClear={() => lists.filter({ statuses: [] })}
      />
      {!todayOnly && (
        <FilterButton
          title="Date"
          Icon={CalendarBlankIcon}
          value={dateRangeText(filters.dates)}
          onPress={() => setMenu('date')}
          onClear={() => lists.filter({ dates: NO_DATES })}
        />
      )}
      <FilterButton
        title="Payment method"
        Icon={CreditCardIcon}
        value={filters.paymentMethods.map(titleCase).join(', ')}
        onPress={() => setMenu('payment')}
        onClear={() => lists.filter({ paymentMethods: [] })}
      />
      {hasFilters(filters) && (
        <>
          <View style={styles.divider} />
          <TableButton title="Clear filters" Icon={XCircleIcon} onPress={() => lists.filter(NO_FILTERS)} />
        </>
      )}
      <View style={[layout.row, styles.trailing]}>
        <TableButton
          title="Refresh"
          Icon={ArrowsClockwiseIcon}
          disabled={shown.loading}
          onPress={lists.reload}
        />
        <TableButton title="View" Icon={SlidersHorizontalIcon} onPress={() => setMenu('view')} />
      </View>
      {menu && <ToolbarMenu {...content} menu={menu} onClose={() => setMenu(null)} />}
    </View>
  );
}

/**
 * The controls wrap on a narrow screen. The automatic left margin pushes Refresh and View to the
 * right end of their line, and the divider is as tall as the search box, 35.
 */
const useStyles = themedStyles(({ colors }) => ({
  toolbar: { flexWrap: 'wrap', gap: 12, paddingVertical: 14 },
  divider: { width: 1, height: 35, backgroundColor: colors.elevatedDivider },
  trailing: { marginLeft: 'auto', gap: 12 },
}));
