import { tabTypeLabels } from '@/delivery/model/tabTypes';
import { isTableTicket, type Tab } from './tab';

/** "Ada King Lovelace" becomes "Ada L". */
export function shortCustomerName(name?: string | null): string {
  const [first = '', ...others] = (name ?? '').trim().split(/\s+/);
  const [initial] = others.at(-1) ?? '';
  return initial ? `${first} ${initial}` : first;
}

/** The one name of an order, wherever staff or customers see it. */
export function posTabTitle(tab: Tab): string {
  if (isTableTicket(tab)) {
    const table = tab.displayName?.split(' · ')[0]?.trim();
    return `${table} #${tab.sessionTicketNumber ?? tab.tabNumber}`;
  }
  const title = tab.displayName || `${tabTypeLabels[tab.fulfillmentType]} #${tab.tabNumber}`;
  const hasCustomer = tab.fulfillmentType === 'pickup' || tab.fulfillmentType === 'delivery';
  const customer = hasCustomer ? shortCustomerName(tab.deliveryDetails?.name) : '';
  return customer ? `${title} · ${customer}` : title;
}
