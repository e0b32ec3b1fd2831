import { selectedLocationId } from '@/session/model/authState';
import { useAuth } from '@/session/view/useAuth';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { showFailure } from '@/ui/notices/showNotices';
import { useRefreshEffect } from '@/ui/screens/screenEffects';
import type { RenderCustomer } from './details/TransactionDetailsDrawer';
import { RestaurantTransactions } from './list/RestaurantTransactions';
import { useToday } from './list/useToday';
import { useTransactionPreference } from './useTransactionPreference';

interface TransactionsScreenProps {
  /** A customer's profile, for a transaction's drawer to open. */
  customerDrawerOf(restaurantId: string): RenderCustomer;
}

export function TransactionsScreen({ customerDrawerOf }: TransactionsScreenProps) {
  const restaurantId = useAuth(selectedLocationId);
  const { enabled, ready, error } = useTransactionPreference();
  const today = useToday();

  useRefreshEffect(() => {
    if (!error) return;
    showFailure('Transactions unavailable', 'Retry the transaction setting in General.');
  }, [error]);

  if (!restaurantId || (!ready && error)) return null;
  if (!ready) {
    return <LoadingIndicator accessibilityLabel="Loading transaction settings" style={layout.fill} />;
  }
  const onlyDay = enabled ? today : null;
  // A new day starts from a clean slate: no filter or page is left over from the last.
  return (
    <RestaurantTransactions
      key={`${restaurantId}:${onlyDay ?? 'all'}`}
      restaurantId={restaurantId}
      onlyDay={onlyDay}
      renderCustomer={customerDrawerOf(restaurantId)}
    />
  );
}
