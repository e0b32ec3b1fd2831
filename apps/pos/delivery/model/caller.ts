import type { DeliveryCustomer, DeliveryDetails } from '@/tabs/model/tabTypes';
import { mergeCustomer } from './customerDetails';

/** Without `customer` the caller is looked up as for a real call; null stands for a caller nobody knows. */
export interface CallerSimulation {
  customer?: DeliveryCustomer | null;
}

export interface Call {
  /** As the line sent it; empty for a withheld number. */
  phone: string;
  /** Present on a simulated call. */
  simulation?: CallerSimulation;
}

export type CallerAction = 'pickup' | 'delivery' | 'reservation';

/** Null for somebody nobody knows; undefined when the lookup has failed, so that nothing can be said of the customer. */
export type CallingCustomer = DeliveryCustomer | null | undefined;

export interface CallerSelection {
  action: CallerAction;
  customer: CallingCustomer;
  /** In E.164 form, or empty when the call has no such number. */
  phone: string;
}

/** A call that waits for staff, with their choice once it is made. */
export interface CallerRequest extends Call {
  id: number;
  rangAt: number;
  selection?: CallerSelection;
}

/** Some lines send a word or a letter in place of a number. */
export const displayNumber = (caller: string): string => (/^[+\d][\d ()+.#*-]*$/.test(caller) ? caller : '');

export function customerLine(customer: DeliveryCustomer | null): string {
  if (!customer) return 'No customer found';
  const address = (customer.address ?? '').trim().replace(/,\s*/, '\n');
  return [customer.name, address].filter(Boolean).join(' · ') || 'Customer found';
}

/** As if staff had typed the number and looked it up. Where that has failed, they still have to. */
export const callerDetails = ({ phone, customer }: CallerSelection): DeliveryDetails | undefined =>
  phone && customer !== undefined ? mergeCustomer(phone, customer, null) : undefined;
