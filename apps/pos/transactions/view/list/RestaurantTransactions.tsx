/*
 * Puts together the transactions screen of one restaurant: tabs, toolbar, table, page controls,
 * details drawer and reports panel. The lists object holds the state of the tabs in a store, and
 * the children change it by calling its methods. What lies outside that store is kept here: the
 * hidden columns, the open detail and the state of the reports panel.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from '@/lib/useStore';
import { layout } from '@/ui/layout';
import { ErrorText } from '@/ui/notices/ErrorText';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import { createTransactionLists } from '../../data/list/transactionLists';
import type { ColumnId } from '../../model/list/columns';
import type { TransactionsTab } from '../../model/list/transactionsQuery';
import type { RefundStateUpdates } from '../../model/refunds/adjustments';
import type { TransactionDetail } from '../../model/transaction';
import { TableButton } from '../controls/TableButton';
import { TransactionPagination } from '../controls/TransactionPagination';
import { type RenderCustomer, TransactionDetailsDrawer } from '../details/TransactionDetailsDrawer';
import { ReportsPanel } from '../reports/ReportsPanel';
import { TransactionList } from './TransactionList';
import { TransactionTabs } from './TransactionTabs';
import { TransactionToolbar } from './TransactionToolbar';

interface RestaurantTransactionsProps {
  restaurantId: string;
  /** The one day that is listed, while today-only is on. */
  onlyDay: string | null;
  renderCustomer: RenderCustomer;
}

export function RestaurantTransactions({
  restaurantId,
  onlyDay,
  renderCustomer,
}: RestaurantTransactionsProps) {
  // The initializer runs once per mount, so these lists keep the first restaurantId and onlyDay
  // they get. A parent that changes either has to mount the component anew, for example with a
  // key.
  const [lists] = useState(() => createTransactionLists(restaurantId, onlyDay));
  const { tab, tabs, offline } = useStore(lists.store);
  const shown = tabs[tab];
  // The toolbar edits it and the table leaves these columns out. It is not part of a tab's state,
  // so it stays the same when the tab changes.
  const [hiddenColumns, setHiddenColumns] = useState<readonly ColumnId[]>([]);
  // Null while the drawer is closed. The detail is held here and not looked up in the rows, so the
  // drawer stays open when the rows change under it.
  const [detail, setDetail] = useState<TransactionDetail | null>(null);
  const [reportsOpen, setReportsOpen] = useState(false);
  const [reportsBusy, setReportsBusy] = useState(false);

  // The arrow returns what followTestMode returns, which React then uses as the cleanup.
  useEffect(() => lists.followTestMode(), [lists]);
  // The lists are not kept loaded while the reports panel covers them. With reportsOpen as a
  // dependency, closing the panel sets the effect up again.
  useRefreshEffect(() => (reportsOpen ? undefined : lists.keepLoaded()), [lists, reportsOpen]);

  function showTab(next: TransactionsTab) {
    // Comes first so that a press during busy reports changes neither the panel nor the list.
    if (reportsBusy || next === tab) return;
    setReportsOpen(false);
    lists.showTab(next);
  }

  // The drawer hands over its refund states as it closes, and they are applied to the lists here
  // without a call to reload.
  function closeDetail(updates: RefundStateUpdates) {
    setDetail(null);
    lists.applyRefundState(updates);
  }

  // ReportsPanel stays mounted and is switched by active, so it keeps its state between openings;
  // the drawer is mounted anew for each detail that is opened after a close. The selected count is
  // left undefined on the transactions tab, while the other tabs pass a number, 0 included.
  return (
    <View style={styles.screen}>
      <TransactionTabs
        tab={tab}
        onTab={showTab}
        reportsOpen={reportsOpen}
        onReports={() => setReportsOpen(true)}
      />
      <TransactionToolbar
        lists={lists}
        shown={shown}
        todayOnly={onlyDay !== null}
        hiddenColumns={hiddenColumns}
        onHiddenColumns={setHiddenColumns}
      />
      {!!shown.error && !offline && (
        <View style={[layout.row, styles.error]}>
          <ErrorText message={shown.error} />
          <TableButton title="Retry" onPress={lists.reload} />
        </View>
      )}
      <TransactionList
        lists={lists}
        active={!reportsOpen}
        todayOnly={onlyDay !== null}
        hiddenColumns={hiddenColumns}
        onOpen={setDetail}
      />
      <TransactionPagination
        total={shown.total}
        page={shown.page}
        count={shown.rows.length}
        loading={shown.loading}
        selectedCount={tab === 'transactions' ? undefined : shown.selection.length}
        onPage={lists.goToPage}
      />
      {detail && (
        <TransactionDetailsDrawer
          initialDetail={detail}
          rows={shown.rows}
          renderCustomer={renderCustomer}
          onClose={closeDetail}
        />
      )}
      <ReportsPanel
        restaurantId={restaurantId}
        active={reportsOpen}
        onBusyChange={setReportsBusy}
        onClose={() => setReportsOpen(false)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, paddingHorizontal: 24, paddingTop: 16 },
  error: { gap: 12, paddingBottom: 8 },
});
