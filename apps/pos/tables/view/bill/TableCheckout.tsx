import { useEffect, useState } from 'react';
import { readWithDeadline } from '@/backend/readWithDeadline';
import { useStore } from '@/lib/useStore';
import { CARD_TENDER, cashTender } from '@/payments/data/posPayments';
import { unpaidOrderToCollect } from '@/payments/data/unpaidHandOff';
import { discountedFigures } from '@/payments/model/chargeLines';
import { ChargeScreen } from '@/payments/view/charge/ChargeScreen';
import { useTill } from '@/session/view/useTill';
import { showLargeFailure } from '@/ui/notices/showNotices';
import { useScreenVisible } from '@/ui/screens/screenVisibility';
import { useBackgroundRead } from '@/ui/useBackgroundRead';
import { useStableCallback } from '@/ui/useStableCallback';
import { loadTableCheckout, namedBillOf, type TableCheckoutBill } from '../../data/bill/tableCheckout';
import { tableLinkSnapshot } from '../../data/bill/tableLinkSnapshot';
import { createTablePayment } from '../../data/bill/tablePayment';
import { billLines } from '../../model/tableBill';

interface TableCheckoutProps {
  sessionId: string;
  tableName: string;
  /** Paid, cancelled, failed to open or handed to a payment link. */
  onClose(): void;
}

function TableCharge({ bill, onClose }: Pick<TableCheckoutProps, 'onClose'> & { bill: TableCheckoutBill }) {
  const [{ pay }] = useState(() => createTablePayment(bill));
  const { tab, restaurant, staff } = bill;
  const items = billLines(bill.entries);
  return (
    <ChargeScreen
      visible
      tab={tab}
      items={items}
      staffName={staff.fullName}
      restaurantId={restaurant.id}
      restaurantCountryCode={restaurant.countryCode}
      {...discountedFigures(tab, items)}
      taxAmountMinor={tab.taxAmount}
      taxLabel="Tax"
      serviceChargeAmountMinor={tab.serviceChargeAmount}
      serviceChargeLabel={bill.serviceChargeLabel}
      deliveryFeeAmountMinor={0}
      totalAmountMinor={tab.totalAmount}
      namedBill={namedBillOf(bill)}
      onCompleteCash={(received, tip) => pay(cashTender(received, tip))}
      onCompleteCard={() => pay(CARD_TENDER)}
      preparePaymentLinkSnapshot={() => tableLinkSnapshot(bill)}
      onLinkPaymentStarted={onClose}
      onFinished={onClose}
      onCancel={onClose}
    />
  );
}

/** Pays every unpaid ticket of a table at once. Mount one for each press of "Pay". */
export function TableCheckout({ sessionId, tableName, onClose }: TableCheckoutProps) {
  const { restaurant, staff } = useTill();
  const table = { restaurantId: restaurant.id, sessionId, restaurant, staff, tableName };
  const { value: bill } = useBackgroundRead({
    question: [sessionId],
    read: (run) => readWithDeadline((signal) => loadTableCheckout(table, signal), run),
    onFailure(error) {
      showLargeFailure('Could not open payment', error);
      onClose();
    },
  });

  const isOnShow = useScreenVisible();
  const isPayingOther = useStore(unpaidOrderToCollect) !== null;
  const close = useStableCallback(onClose);
  // A bill that is slow to come must not open over what staff have gone on to, nor wait here, out of date.
  useEffect(() => {
    if (!bill && (isPayingOther || !isOnShow)) close();
  }, [bill, isPayingOther, isOnShow, close]);
  return bill && <TableCharge bill={bill} onClose={onClose} />;
}
