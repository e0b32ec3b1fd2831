import { useState } from 'react';
import { View } from 'react-native';
import { DragScrollView } from '@/platform/scrolling';
import type { TransactionDetail } from '@/transactions/model/transaction';
import { DetailsFrame } from '@/transactions/view/details/DetailsFrame';
import { DetailsHeader } from '@/transactions/view/details/DetailsHeader';
import { TransactionDetailsDrawer } from '@/transactions/view/details/TransactionDetailsDrawer';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { type Customer, type CustomerReservation, transactionsOf } from '../../model/guest/customerProfile';
import { ActivitySection } from './ActivitySection';
import { PaymentsSection, ReservationSections } from './historySections';
import { ProfileLink } from './ProfileLink';
import { DetailsSection, InsightsSection, MembershipSection, VipSection } from './profileSections';
import { type ProfileSubject, useCustomerProfile } from './useCustomerProfile';

interface CustomerDetailsDrawerProps extends ProfileSubject {
  onClose(): void;
  /** Without it, reservations are not links. */
  onReservation?(reservation: CustomerReservation): void;
}

function contactOf(customer?: Customer): string {
  if (!customer) return 'Loading customer details…';
  return customer.email || customer.phone || 'Contact details not set';
}

/** The `renderCustomer` of a transaction's drawer. */
export const customerDrawerOf = (restaurantId: string) => (customerId: string, onClose: () => void) => (
  <CustomerDetailsDrawer restaurantId={restaurantId} customerId={customerId} onClose={onClose} />
);

export function CustomerDetailsDrawer({ onClose, onReservation, ...subject }: CustomerDetailsDrawerProps) {
  const { profile, failed, busy, savedGroup, reload, changeGroup, openCard } = useCustomerProfile(subject);
  const [detail, setDetail] = useState<TransactionDetail | null>(null);
  const customer = profile?.customer;

  function closeDetail() {
    setDetail(null);
    // The payment may have been refunded meanwhile.
    reload();
  }
  const transactionDrawer = detail && customer && (
    <TransactionDetailsDrawer
      initialDetail={detail}
      rows={transactionsOf(customer)}
      renderCustomer={customerDrawerOf(subject.restaurantId)}
      onClose={closeDetail}
    />
  );

  return (
    <DetailsFrame onClose={onClose} above={transactionDrawer}>
      <DetailsHeader
        title={customer?.fullName || 'Customer'}
        subtitle={contactOf(customer)}
        closeLabel="Close customer details"
        onClose={onClose}
      />
      {customer ? (
        <DragScrollView keyboardShouldPersistTaps="handled">
          <MembershipSection profile={profile} busy={busy} onOpenCard={openCard} onRetry={reload} />
          <InsightsSection customer={customer} />
          <ActivitySection customer={customer} onOpen={setDetail} />
          <PaymentsSection customer={customer} onOpen={setDetail} />
          <ReservationSections customer={customer} onOpen={onReservation} />
          <VipSection group={savedGroup ?? customer.customerGroup} busy={busy} onChange={changeGroup} />
          <DetailsSection customer={customer} />
        </DragScrollView>
      ) : (
        <View style={[layout.fill, layout.centered]}>
          {failed ? <ProfileLink title="Try again" onPress={reload} /> : <LoadingIndicator />}
        </View>
      )}
    </DetailsFrame>
  );
}
