import { session } from '@/session/data/sessionStore';

/** Who seats guests, and at which register. */
export function activeTill() {
  const { activeRegister, activeStaff } = session.get();
  if (!activeRegister || !activeStaff) throw new Error('Sign in to an active register first.');
  return { registerId: activeRegister.id, staffId: activeStaff.id };
}
