import type { ReactElement } from 'react';
import { AdminAuthScreen } from '@/app/sign-in/account/AdminAuthScreen';
import { DelegateAccessScreen } from '@/app/sign-in/location/DelegateAccessScreen';
import { DelegateSelectionScreen } from '@/app/sign-in/location/DelegateSelectionScreen';
import { RestaurantSelectionScreen } from '@/app/sign-in/location/RestaurantSelectionScreen';
import { DeviceNameScreen } from '@/app/sign-in/setup/DeviceNameScreen';
import { OwnerPinSetupScreen } from '@/app/sign-in/setup/OwnerPinSetupScreen';
import { StaffPinScreen } from '@/app/sign-in/staff-pin/StaffPinScreen';
import { useAuth } from '@/session/view/useAuth';
import { CashDrawerScreen } from '@/transactions/view/control-sum/CashDrawerScreen';
import { Contained } from '@/ui/screens/Contained';
import { useHasPassed } from '@/ui/useHasPassed';
import { LoadingScreen } from './LoadingScreen';
import { MainShell } from './MainShell';
import { type GateScreen, gateScreenOf } from './model/gate';

const BRIEF_WAIT_MS = 500;

/** The owner's PIN is checked at every start and is nearly always set, so a brief check stays behind the spinner. */
function OwnerPinStep() {
  const isChecking = useAuth((state) => state.adminPinStatus === 'loading');
  const isLong = useHasPassed(BRIEF_WAIT_MS);
  return isChecking && !isLong ? <LoadingScreen /> : <OwnerPinSetupScreen />;
}

const SCREENS: Record<GateScreen, ReactElement> = {
  loading: <LoadingScreen />,
  'sign-in': <AdminAuthScreen />,
  'delegate-selection': <DelegateSelectionScreen />,
  'location-selection': <RestaurantSelectionScreen />,
  'owner-pin': <OwnerPinStep />,
  'device-name': <DeviceNameScreen />,
  'control-sum': <CashDrawerScreen />,
  'delegate-access': <DelegateAccessScreen />,
  'staff-pin': <StaffPinScreen />,
  main: <MainShell />,
};

export function ScreenGate() {
  const screen = useAuth(gateScreenOf);
  return <Contained key={screen}>{SCREENS[screen]}</Contained>;
}
