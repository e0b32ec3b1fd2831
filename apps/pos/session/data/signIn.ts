import { currentSession, getSupabaseClient } from '@/backend/client';
import { saveTestMode } from '@/backend/testModeStore';
import { unlessRenewalFails } from '@/backend/tokenRenewal';
import { clearNotices, leaveNoticesAt } from '@/ui/notices/showNotices';
import type { AdminContext, Restaurant } from '../model/account';
import { NO_ACCOUNT, NO_REGISTER } from '../model/authState';
import { deviceNameFor, isSetUpAt, restoredLocation } from '../model/deviceSetup';
import {
  type AdminLoginChallenge,
  type AdminPasswordRequired,
  type AdminSession,
  signInAdminPassword,
  startAdminLogin,
  verifyAdminCode,
} from './adminAuthApi';
import { readSetup, storeNamedAt, storeSelection, storeSetup } from './deviceKeys';
import { patchSession, session } from './sessionStore';

/** The last step of every sign-in and restore. Nothing changes on screen until the device's storage has answered. */
export async function applyAdminContext(context: AdminContext, askForLocation = false): Promise<void> {
  const { admin, restaurants } = context;
  const stored = await readSetup();
  const location = restoredLocation(context, stored.selectedRestaurantId, askForLocation);
  const deviceName = admin.review?.deviceName ?? deviceNameFor(admin, stored.deviceName);
  let { namedAtRestaurantId } = stored;

  if (location && location.id === admin.review?.restaurantId) {
    namedAtRestaurantId = location.id;
    await Promise.all([saveTestMode(location.id, true), storeSetup(location.id, deviceName)]);
  } else if (location && deviceName && !namedAtRestaurantId) {
    namedAtRestaurantId = location.id;
    await storeNamedAt(location.id);
  }

  patchSession({
    ...NO_REGISTER,
    status: 'signedIn',
    admin,
    restaurants,
    selectedRestaurant: location,
    deviceName,
    deviceSetupComplete: isSetUpAt(location, admin, { deviceName, namedAtRestaurantId }),
  });
}

async function signIn(answer: AdminSession, askForLocation = false): Promise<void> {
  const { error } = await unlessRenewalFails(
    getSupabaseClient().auth.setSession({
      access_token: answer.session.accessToken,
      refresh_token: answer.session.refreshToken,
    }),
  );
  if (error) throw error;
  clearNotices();
  await applyAdminContext(answer, askForLocation);
  leaveNoticesAt(undefined, session.get().selectedRestaurant?.id);
}

/** Answers with the step that the account needs next, or null when it is signed in already. */
export async function requestAdminCode(
  email: string,
): Promise<AdminLoginChallenge | AdminPasswordRequired | null> {
  const answer = await startAdminLogin(email);
  if (!('session' in answer)) return answer;
  await signIn(answer);
  return null;
}

export async function verifyAdmin(challenge: string, code: string): Promise<void> {
  await signIn(await verifyAdminCode(challenge, code));
}

export async function signInWithPassword(email: string, password: string): Promise<void> {
  await signIn(await signInAdminPassword(email, password), true);
}

export async function selectRestaurant(restaurant: Restaurant | null): Promise<void> {
  const [stored] = await Promise.all([readSetup(), storeSelection(restaurant?.id ?? null)]);
  const { admin, deviceName: currentName, selectedRestaurant: left } = session.get();
  const deviceName = restaurant ? deviceNameFor(admin, stored.deviceName) : currentName;
  patchSession({
    ...NO_REGISTER,
    // A copy, so that choosing the same location again also starts its register afresh.
    selectedRestaurant: restaurant && { ...restaurant },
    deviceName,
    deviceSetupComplete: isSetUpAt(restaurant, admin, { ...stored, deviceName }),
  });
  leaveNoticesAt(left?.id, restaurant?.id);
}

/** Ends the session on this device only. */
export async function signOut(): Promise<void> {
  // Behind a renewal of the token that waits for the network, it would still be made after staff have read that it failed.
  await currentSession();
  const { error } = await getSupabaseClient().auth.signOut({ scope: 'local' });
  if (error) throw error;
  leaveNoticesAt(session.get().selectedRestaurant?.id, undefined);
  patchSession({ ...NO_ACCOUNT, status: 'signedOut', sessionRestoreError: null });
}
