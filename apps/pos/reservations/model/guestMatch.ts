/*
 * Defines a guest search result and derives such results from bookings already at hand, one per
 * customer, for when the customer list cannot be asked.
 */
import { z } from 'zod';
import type { Booking } from './booking';

export const MAX_GUEST_MATCHES = 15;

export const customerSchema = z.object({
  id: z.string(),
  full_name: z.string().nullable(),
  phone_e164: z.string(),
  email: z.string().nullable(),
  created_at: z.string(),
});

export type GuestMatch = z.infer<typeof customerSchema>;

/** The guest search for when the customer list is out of reach. */
export function guestsAmong(bookings: readonly Booking[], text: string): GuestMatch[] {
  const wanted = text.toLowerCase();
  const guests = new Map<string, GuestMatch>();
  for (const { customer_id: id, guest_name, guest_phone, guest_email, created_at } of bookings) {
    // Without a customer id there is no guest to pick. An empty text matches every booking that
    // has one.
    if (!id || !`${guest_name} ${guest_phone} ${guest_email}`.toLowerCase().includes(wanted)) continue;
    // A later booking replaces the details, but the guest keeps the place of the first match.
    guests.set(id, { id, full_name: guest_name, phone_e164: guest_phone, email: guest_email, created_at });
  }
  return [...guests.values()].slice(0, MAX_GUEST_MATCHES);
}
