import { DEFAULT_CURRENCY } from '@/lib/currencyFormatting';
import { type AdminAccount, isDelegate, type Restaurant } from './account';
import type { ControlSumStage, PosRegister, RegisterStatus, StaffMember } from './register';

export interface AuthState {
  status: 'loading' | 'signedIn' | 'signedOut';
  /** Why the last attempt to restore the stored session failed. */
  sessionRestoreError: string | null;
  /** The account, or its register, was turned away as the device started, which waiting may never cure. */
  isStartRefused: boolean;
  admin: AdminAccount | null;
  restaurants: Restaurant[];
  selectedRestaurant: Restaurant | null;
  deviceName: string;
  /** The device was named at the selected location. */
  deviceSetupComplete: boolean;
  adminPinStatus: 'loading' | 'required' | 'ready' | 'error';
  /** The owner has switched the staff PIN off for this register. */
  pinDisabled: boolean;
  /** Null until the backend has assigned one at the selected location. */
  activeRegister: PosRegister | null;
  registerStatus: RegisterStatus | 'loading';
  locationCurrency: string;
  /** The location's pending count, whichever register it belongs to. See `controlSumStageOf`. */
  heldStage: { stage: ControlSumStage; registerId: string | null } | null;
  activeStaff: StaffMember | null;
  teamEnabled: boolean;
  reservationsEnabled: boolean;
  /** The PIN pad was opened on purpose, so the automatic sign-ins wait. */
  staffMenuOpen: boolean;
  /** The action that the PIN pad starts with. */
  staffLockAction: 'unlock' | 'close_register';
}

/** What is forgotten whenever the location changes. */
export const NO_REGISTER = {
  isStartRefused: false,
  adminPinStatus: 'loading',
  pinDisabled: false,
  activeRegister: null,
  registerStatus: 'loading',
  heldStage: null,
  activeStaff: null,
  teamEnabled: false,
  reservationsEnabled: false,
  staffMenuOpen: false,
  staffLockAction: 'unlock',
} satisfies Partial<AuthState>;

export const NO_ACCOUNT = {
  ...NO_REGISTER,
  admin: null,
  restaurants: [],
  selectedRestaurant: null,
  deviceSetupComplete: false,
} satisfies Partial<AuthState>;

export const INITIAL_AUTH_STATE: AuthState = {
  ...NO_ACCOUNT,
  status: 'loading',
  sessionRestoreError: null,
  deviceName: '',
  locationCurrency: DEFAULT_CURRENCY,
};

/** The count that this device has to do. Delegates never count, and neither do the location's other registers. */
export function controlSumStageOf({ admin, heldStage, activeRegister }: AuthState): ControlSumStage | null {
  if (!heldStage || isDelegate(admin)) return null;
  return heldStage.registerId === activeRegister?.id ? heldStage.stage : null;
}

export function needsOwnerPin({ admin, pinDisabled }: AuthState): boolean {
  return !pinDisabled && !admin?.review && !isDelegate(admin);
}

/** The location's id as soon as one is selected. */
export const selectedLocationId = (state: AuthState): string | null => state.selectedRestaurant?.id ?? null;

/** The location's id once the device is set up for it, whether or not staff have unlocked. */
export const setUpLocationId = (state: AuthState): string | null =>
  state.deviceSetupComplete ? selectedLocationId(state) : null;

/** The location's id while a staff member is active. */
export const staffedLocationId = (state: AuthState): string | null =>
  state.activeStaff ? selectedLocationId(state) : null;
