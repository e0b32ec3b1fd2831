/*
 * Draws the footer of a table: how many rows are selected, which rows are shown and the page
 * buttons. While loading, the range gives way to a notice and the buttons are disabled.
 */
import { StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import { SmallText } from '@/ui/Text';
import { lastPageOf, PAGE_SIZE } from '../../model/list/transactionsQuery';
import { PageButtons } from './PageButtons';

interface TransactionPaginationProps {
  total: number;
  page: number;
  /** The rows on this page. */
  count: number;
  loading: boolean;
  selectedCount?: number;
  onPage(page: number): void;
}

export function TransactionPagination(props: TransactionPaginationProps) {
  const { total, count, loading, selectedCount, onPage } = props;
  const lastPage = lastPageOf(total);
  // The requested page can lie past the end once the total shrinks: page 5 with a last page of 2
  // is shown as 2.
  const page = Math.min(props.page, lastPage);
  // A page that could not be loaded has no rows to number.
  const before = count > 0 ? page * PAGE_SIZE : 0;

  // If a page held 25 rows, page 1 with 12 rows of 37 would read 26–37 of 37. A count of 0 gives
  // 0–0.
  return (
    <View style={[layout.row, styles.footer]}>
      {selectedCount !== undefined && (
        <SmallText>{`${selectedCount} of ${total} row(s) selected.`}</SmallText>
      )}
      <View style={layout.fill} />
      <SmallText>
        {loading
          ? 'Loading…'
          : `Showing ${count && before + 1}–${Math.min(before + count, total)} of ${total}`}
      </SmallText>
      <PageButtons page={page} lastPage={lastPage} busy={loading} onPage={onPage} />
    </View>
  );
}

const styles = StyleSheet.create({ footer: { gap: 16, paddingVertical: 8 } });
