import { isTableTicket, type Tab } from './tab';
import { tabTypeLabels } from './tabTypes';

/** "Ada King Lovelace" becomes "Ada L". */
export function shortCustomerName(name?: string | null): string {
  const [first = '', ...others] = (name ?? '').trim().split(/\s+/);
  const [initial] = others.at(-1) ?? '';
  return initial ? `${first} ${initial}` : first;
}

/** Pickups and deliveries are also known by their customer. */
export function withCustomerName(title: string, tab: Tab): string {
  const hasCustomer = tab.fulfillmentType === 'pickup' || tab.fulfillmentType === 'delivery';
  const customer = hasCustomer ? shortCustomerName(tab.deliveryDetails?.name) : '';
  return customer ? `${title} · ${customer}` : title;
}

/** The one name of an order, wherever staff or customers see it. Its ticket in the kitchen has it from `private.tab_title`. */
export function posTabTitle(tab: Tab): string {
  if (isTableTicket(tab)) {
    const table = tab.displayName?.split(' · ')[0]?.trim();
    return `${table} #${tab.sessionTicketNumber ?? tab.tabNumber}`;
  }
  return withCustomerName(tab.displayName || `${tabTypeLabels[tab.fulfillmentType]} #${tab.tabNumber}`, tab);
}
