const BADGES = ['cash', 'link', 'visa', 'mastercard', 'amex', 'discover', 'diners', 'unknown'] as const;

export type PaymentBadge = (typeof BADGES)[number];

const OTHER_NAMES = new Map([
  ['americanexpress', 'amex'],
  ['dinersclub', 'diners'],
  ['discovery', 'discover'],
]);

const plain = (name?: string | null) => (name ?? '').toLowerCase().replace(/[ _-]/g, '');

export function paymentBadge(method?: string | null, brand?: string | null): PaymentBadge {
  const name = ['cash', 'link'].includes(plain(method)) ? plain(method) : plain(brand || method);
  return BADGES.find((badge) => badge === (OTHER_NAMES.get(name) ?? name)) ?? 'unknown';
}
