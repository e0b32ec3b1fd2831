import { StyleSheet, View } from 'react-native';
import { formatMinorCurrency } from '@/lib/currencyFormatting';
import { dateTimeText } from '@/transactions/model/transactionText';
import { Field, Fields, Muted, Section } from '@/transactions/view/details/detailParts';
import { Switch } from '@/ui/inputs/Switch';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import type { CustomerGroup } from '../../model/booking';
import type { Customer, CustomerProfile } from '../../model/guest/customerProfile';
import { ProfileLink } from './ProfileLink';

function Subheading({ children }: { children: string }) {
  return (
    <Text selectable size={16} weight="medium">
      {children}
    </Text>
  );
}

interface MembershipSectionProps {
  profile: CustomerProfile;
  busy: boolean;
  onOpenCard(): void;
  onRetry(): void;
}

export function MembershipSection({ profile, busy, onOpenCard, onRetry }: MembershipSectionProps) {
  if (profile.membershipError) {
    return (
      <Section title="Membership">
        <Muted>{profile.membershipError}</Muted>
        <ProfileLink title="Try again" onPress={onRetry} />
      </Section>
    );
  }
  const { tiers = [], visits = 0 } = profile.membership ?? {};
  if (tiers.length === 0 && visits === 0) return null;
  return (
    <Section title="Membership">
      {tiers.map(({ id, name, type, points }) => (
        <View key={id} style={styles.lines}>
          <Subheading>{name}</Subheading>
          {type === 'points' && <Muted>{`${points.toLocaleString()} points in qualifying period`}</Muted>}
        </View>
      ))}
      <Muted>{`${visits} membership visits`}</Muted>
      {tiers.length > 0 && <ProfileLink title="Membership card" disabled={busy} onPress={onOpenCard} />}
    </Section>
  );
}

export function InsightsSection({ customer }: { customer: Customer }) {
  const { totalSpent, currency, locale, orderCount, lastOrderAt } = customer;
  return (
    <Section title="Insights">
      <Fields>
        <Field label="Total spent">{formatMinorCurrency(totalSpent, currency, locale)}</Field>
        <Field label="Orders">{String(orderCount)}</Field>
        <Field label="Last order" fullWidth>
          {lastOrderAt ? dateTimeText(lastOrderAt, locale) : 'No orders yet'}
        </Field>
      </Fields>
    </Section>
  );
}

interface VipSectionProps {
  group: CustomerGroup;
  busy: boolean;
  onChange(group: CustomerGroup): void;
}

export function VipSection({ group, busy, onChange }: VipSectionProps) {
  return (
    <Section>
      <View style={layout.row}>
        <View style={[layout.fill, styles.lines]}>
          <Subheading>VIP customer</Subheading>
          <Muted>Highlight this customer’s reservations as VIP.</Muted>
        </View>
        <Switch
          aria-label="VIP customer"
          value={group === 'vip'}
          disabled={busy}
          onValueChange={(isVip) => onChange(isVip ? 'vip' : 'regular')}
        />
      </View>
    </Section>
  );
}

export function DetailsSection({ customer }: { customer: Customer }) {
  return (
    <Section title="Details">
      <Fields>
        <Field label="Customer ID" fullWidth>
          {customer.id}
        </Field>
        <Field label="Name">{customer.fullName}</Field>
        <Field label="Phone number">{customer.phone}</Field>
        <Field label="Email" fullWidth>
          {customer.email}
        </Field>
        <Field label="Customer since" fullWidth>
          {dateTimeText(customer.createdAt, customer.locale)}
        </Field>
        <Field label="Delivery address" fullWidth>
          {customer.address}
        </Field>
        {!!customer.deliveryInstructions && (
          <Field label="Delivery instructions" fullWidth>
            {customer.deliveryInstructions}
          </Field>
        )}
      </Fields>
    </Section>
  );
}

const styles = StyleSheet.create({ lines: { gap: 3 } });
