/*
 * Lists the identifiers and properties of a single payment as labelled fields. Plain strings are
 * passed to Field as they are, while the payment method and the order link are elements that Field
 * shows unchanged.
 */
import type { ReactNode } from 'react';
import { isProviderPayment, type PosTransaction } from '../../model/transaction';
import { dateTimeText, titleCase } from '../../model/transactionText';
import { PaymentMethodLine } from '../badges/PaymentMethodLine';
import { Field, Fields, Section } from './detailParts';

export function PaymentDetailsSection({ row, orderLink }: { row: PosTransaction; orderLink: ReactNode }) {
  // A missing charge ID drops its field altogether, whereas a missing reference keeps the field
  // and shows the placeholder from Field. The creation time is written in the row's own locale.
  return (
    <Section title="Details">
      <Fields>
        <Field label="Transaction ID" fullWidth>
          {row.id}
        </Field>
        <Field label="Provider payment ID" fullWidth>
          {row.reference}
        </Field>
        {!!row.providerChargeId && (
          <Field label="Provider charge ID" fullWidth>
            {row.providerChargeId}
          </Field>
        )}
        <Field label="Provider">{isProviderPayment(row) ? 'Korvel' : titleCase(row.provider)}</Field>
        <Field label="Payment method">
          <PaymentMethodLine payment={row} />
        </Field>
        <Field label="Type">{titleCase(row.type)}</Field>
        <Field label="Mode">{row.isTest ? 'Test' : 'Live'}</Field>
        <Field label="Order">{orderLink}</Field>
        <Field label="Created">{dateTimeText(row.createdAt, row.locale)}</Field>
      </Fields>
    </Section>
  );
}
