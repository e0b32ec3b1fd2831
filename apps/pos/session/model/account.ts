/** A location of the signed-in account. */
export interface Restaurant {
  id: string;
  name: string;
  /** The callsign; may be empty. */
  friendlyId: string;
  address: string;
  countryCode: string;
  organizationId: string;
  organizationName: string;
  /** The reseller that manages the location; missing for a direct restaurant. */
  partnerId?: string | null;
  partnerName?: string | null;
}

export interface AdminAccount {
  id: string;
  role: string;
  /** Marks an account given to app reviewers: its device has a fixed name and its location runs in test mode. */
  review?: { deviceName: string; restaurantId: string };
}

export interface AdminContext {
  admin: AdminAccount;
  restaurants: Restaurant[];
}

export type DelegateRole = 'reseller' | 'superadmin';

export const isDelegateRole = (role: unknown): role is DelegateRole =>
  role === 'reseller' || role === 'superadmin';

/** Delegates are support accounts: they open a location without any PIN, and stay out of its cash and shifts. */
export const isDelegate = (admin: AdminAccount | null): boolean => isDelegateRole(admin?.role);
