import { useEffect, useRef, useState } from 'react';
import { backendNow } from '@/lib/backendTime';
import { confirmAdminSignOut } from '@/session/data/ownerPin';
import { wasAnnounced } from '@/session/data/pinRefusal';
import { authenticateStaff } from '@/session/data/staffActions';
import { cancelRegisterClose } from '@/session/data/staffLock';
import { isDelegate } from '@/session/model/account';
import { PIN_LENGTH } from '@/session/model/register';
import { useAuth } from '@/session/view/useAuth';
import { showFailure, showNotices } from '@/ui/notices/showNotices';
import { useBusyAction } from '@/ui/useBusyAction';
import { useStableCallback } from '@/ui/useStableCallback';
import {
  effectiveAction,
  isClockAction,
  isShiftAction,
  type PinAction,
  type PinPadSituation,
} from './model/pinPad';

const FAILURE_TITLES: Record<PinAction, string> = {
  unlock: 'Could not unlock',
  clock_in: 'Could not clock in',
  clock_out: 'Could not clock out',
  toggle_break: 'Could not record the break',
  close_register: 'Could not close the register',
  admin_sign_out: 'Could not sign out',
};

/** Whoever comes to the pad after so long means to unlock, not to close the day or to end a shift at an old time. */
const ABANDONED_AFTER_MS = 60_000;

const thisMinute = () => new Date(Math.floor(backendNow() / 60_000) * 60_000);

export function usePinPad() {
  const auth = useAuth();
  const [chosenAction, setChosenAction] = useState<PinAction>(auth.staffLockAction);
  const [timeChosen, setTimeChosen] = useState(false);
  const [shiftTime, setShiftTime] = useState(thisMinute);
  const [onBreak, setOnBreak] = useState(false);
  const [digitCount, setDigitCount] = useState(0);
  // Not state: keys can come faster than the screen redraws, and each must see the ones before it.
  const entry = useRef('');
  const { busy, run, isRunning } = useBusyAction();

  const situation: PinPadSituation = {
    chosenAction,
    timeChosen,
    registerClosed: auth.registerStatus === 'closed',
    registerName: auth.deviceName || auth.activeRegister?.name || 'Register',
    pinDisabled: auth.pinDisabled,
    delegate: isDelegate(auth.admin),
  };

  function setEntry(digits: string) {
    entry.current = digits;
    setDigitCount(digits.length);
  }

  function choose(action: PinAction) {
    setChosenAction(action);
    setEntry('');
    setTimeChosen(false);
    if (isClockAction(action)) setShiftTime(thisMinute());
  }

  function cancel() {
    cancelRegisterClose();
    choose('unlock');
  }

  if (!auth.teamEnabled && isShiftAction(chosenAction)) choose('unlock');

  const abandon = useStableCallback(cancel);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step starts the wait over
  useEffect(() => {
    if (busy || chosenAction === 'unlock') return;
    const wait = setTimeout(abandon, ABANDONED_AFTER_MS);
    return () => clearTimeout(wait);
  }, [busy, chosenAction, timeChosen, shiftTime, digitCount]);

  async function send(pin: string, action: PinAction) {
    if (action === 'admin_sign_out') return confirmAdminSignOut(pin);
    const occurredAt = isClockAction(action) ? shiftTime.toISOString() : undefined;
    const { eventTitle } = await authenticateStaff(pin, action, occurredAt);
    choose('unlock');
    setOnBreak(action === 'toggle_break' && eventTitle === 'Break started');
  }

  function submit(pin: string) {
    if (auth.staffLockAction === 'close_register' && situation.registerClosed) {
      showNotices([
        { kind: 'info', title: 'Register already closed', message: 'There is no open register to close.' },
      ]);
      cancel();
      return;
    }
    const action = effectiveAction(situation);
    void run(
      () => send(pin, action),
      (error) => {
        setEntry('');
        if (!wasAnnounced(error)) showFailure(FAILURE_TITLES[action], error);
      },
    );
  }

  const pressKey = useStableCallback((key: string) => {
    if (isRunning.current) return;
    setEntry(key === 'delete' ? entry.current.slice(0, -1) : (entry.current + key).slice(0, PIN_LENGTH));
    if (entry.current.length === PIN_LENGTH) submit(entry.current);
  });

  return {
    situation,
    offersShifts: auth.teamEnabled && !situation.delegate && !situation.registerClosed,
    digitCount,
    busy,
    shiftTime,
    onBreak,
    pressKey,
    choose,
    cancel,
    setShiftTime,
    confirmTime: () => setTimeChosen(true),
    continueAsOwner: () => submit(''),
    dismissBreak: () => setOnBreak(false),
  };
}
