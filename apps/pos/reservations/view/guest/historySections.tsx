import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { formatInstant } from '@/lib/zonedTime';
import { paymentDisplayStatus } from '@/transactions/model/paymentStatus';
import type { TransactionDetail } from '@/transactions/model/transaction';
import { dateTimeText } from '@/transactions/model/transactionText';
import { PaymentMethodLine } from '@/transactions/view/badges/PaymentMethodLine';
import { Section } from '@/transactions/view/details/detailParts';
import {
  type Customer,
  type CustomerPayment,
  type CustomerReservation,
  customerReservationGroups,
} from '../../model/guest/customerProfile';
import { withoutSeconds } from '../../model/reservationTime';
import { CustomerTable } from './table/CustomerTable';
import { CellText, CustomerStatusBadge, CustomerTableLink } from './table/cells';
import type { CustomerTableColumn } from './table/TableGrid';

const DEFAULT_TIME_ZONE = 'Europe/London';
const MEDIUM_DATE = { day: 'numeric', month: 'short', year: 'numeric', timeZone: 'UTC' } as const;

const copyable = (text: string) => <CellText selectable>{text}</CellText>;

interface PaymentsSectionProps {
  customer: Customer;
  onOpen(detail: TransactionDetail): void;
}

export function PaymentsSection({ customer: { payments, locale }, onOpen }: PaymentsSectionProps) {
  const money = (field: 'amount' | 'refundedAmount') => ({
    value: (payment: CustomerPayment) => payment[field],
    render: (payment: CustomerPayment) =>
      copyable(formatMinorCurrency(payment[field], payment.currency, locale)),
  });
  const link = (field: 'reference' | 'orderNumber') => ({
    value: (payment: CustomerPayment) => payment[field],
    render({ transaction: row, [field]: title }: CustomerPayment) {
      if (!row) return <CellText>{title}</CellText>;
      return (
        <CustomerTableLink title={title} onPress={() => onOpen({ row, order: field === 'orderNumber' })} />
      );
    },
  });
  const columns: CustomerTableColumn<CustomerPayment>[] = [
    { id: 'amount', title: 'Amount', width: 96, ...money('amount') },
    { id: 'reference', title: 'Transaction', width: 176, ...link('reference') },
    { id: 'order', title: 'Order', width: 128, ...link('orderNumber') },
    {
      id: 'status',
      title: 'Status',
      width: 140,
      value: paymentDisplayStatus,
      render: (payment) => <CustomerStatusBadge status={paymentDisplayStatus(payment)} />,
    },
    {
      id: 'method',
      title: 'Payment method',
      width: 180,
      value: (payment) => payment.paymentMethod,
      render: (payment) => <PaymentMethodLine payment={payment} />,
    },
    { id: 'refunded', title: 'Refunded', width: 100, ...money('refundedAmount') },
    {
      id: 'created',
      title: 'Created',
      width: 180,
      value: (payment) => payment.createdAt,
      render: (payment) => copyable(dateTimeText(payment.createdAt, locale)),
    },
  ];
  return (
    <Section title="Payments">
      <CustomerTable
        name="customer-payments"
        rows={payments}
        columns={columns}
        search={(payment) => payment.reference}
        placeholder="Filter by transaction..."
      />
    </Section>
  );
}

interface ReservationSectionsProps {
  customer: Customer;
  onOpen?(reservation: CustomerReservation): void;
}

export function ReservationSections({ customer, onOpen }: ReservationSectionsProps) {
  const referenceOf = ({ reference }: CustomerReservation) => reference ?? '';
  const columns: CustomerTableColumn<CustomerReservation>[] = [
    {
      id: 'reference',
      title: 'Reservation',
      width: 160,
      value: referenceOf,
      render:
        onOpen &&
        ((row) => (
          <CustomerTableLink title={row.reference || 'View reservation'} onPress={() => onOpen(row)} />
        )),
    },
    {
      id: 'date',
      title: 'Date',
      width: 116,
      value: (row) => row.date,
      render: (row) => copyable(formatInstant(`${row.date}T12:00:00Z`, MEDIUM_DATE, customer.locale)),
    },
    { id: 'time', title: 'Time', width: 80, value: (row) => withoutSeconds(row.time) },
    { id: 'guests', title: 'Guests', width: 85, value: (row) => row.partySize },
    {
      id: 'status',
      title: 'Status',
      width: 120,
      value: (row) => row.status,
      render: (row) => <CustomerStatusBadge status={row.status} />,
    },
  ];
  const timeZone = customer.reservationTimezone || DEFAULT_TIME_ZONE;
  return customerReservationGroups(customer.reservations, timeZone).map(({ title, rows }) => (
    <Section key={title} title={title}>
      <CustomerTable
        name={title.toLowerCase().replace(/ /g, '-')}
        rows={rows}
        columns={columns}
        search={referenceOf}
        placeholder="Filter by reservation..."
      />
    </Section>
  ));
}
