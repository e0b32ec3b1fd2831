import type { StaffAction } from '@/session/model/register';

export type PinAction = StaffAction | 'admin_sign_out';

export interface PinPadSituation {
  chosenAction: PinAction;
  /** The time of a clock-in or clock-out has been chosen. */
  timeChosen: boolean;
  registerClosed: boolean;
  registerName: string;
  pinDisabled: boolean;
  delegate: boolean;
}

export const isClockAction = (action: PinAction): boolean => action === 'clock_in' || action === 'clock_out';

export const isShiftAction = (action: PinAction): boolean =>
  isClockAction(action) || action === 'toggle_break';

/** A closed register can only be opened, or signed out of. */
export function effectiveAction({ chosenAction, registerClosed }: PinPadSituation): PinAction {
  return registerClosed && chosenAction !== 'admin_sign_out' ? 'unlock' : chosenAction;
}

/** What takes the middle of the screen. */
export function pinPadStep(situation: PinPadSituation): 'time' | 'owner-button' | 'keypad' {
  if (isClockAction(effectiveAction(situation)) && !situation.timeChosen) return 'time';
  return situation.pinDisabled || situation.delegate ? 'owner-button' : 'keypad';
}

interface Heading {
  title: string;
  line: string;
}

/** The registers share the day. Whoever closes the bar would stop the restaurant in mid-service. */
const ENDS_DAY = 'This ends the day at every register.';

function staffHeading(situation: PinPadSituation): Heading {
  const { registerName: name, registerClosed, timeChosen } = situation;
  switch (effectiveAction(situation)) {
    case 'admin_sign_out':
      return { title: 'Owner sign out', line: 'Enter your owner PIN to sign out of this device.' };
    case 'unlock':
      return {
        title: `${name} ${registerClosed ? 'closed' : 'locked'}`,
        line: `Enter your personal passcode to open ${name}.`,
      };
    case 'close_register':
      return {
        title: `Close ${name}`,
        line: `Enter your personal passcode to close ${name}. ${ENDS_DAY}`,
      };
    case 'clock_in':
      return {
        title: 'Clock in',
        line: timeChosen
          ? 'Enter your personal passcode to start your shift.'
          : 'Select when your shift started, then enter your passcode.',
      };
    case 'clock_out':
      return {
        title: 'Clock out',
        line: timeChosen
          ? 'Enter your personal passcode to end your shift.'
          : 'Select when your shift ended, then enter your passcode.',
      };
    case 'toggle_break':
      return { title: 'Take a break', line: 'Enter your passcode to start your break.' };
  }
}

const OWNER_TITLES: Partial<Record<PinAction, string>> = { unlock: 'Owner', admin_sign_out: 'Sign out' };

export function pinPadHeading(situation: PinPadSituation): Heading {
  const heading = staffHeading(situation);
  if (!situation.pinDisabled && !situation.delegate) return heading;

  const action = effectiveAction(situation);
  const title = OWNER_TITLES[action] ?? heading.title;
  if (situation.pinDisabled) {
    const line = 'PIN is disabled, activity is recorded as Owner.';
    return { title, line: action === 'close_register' ? `${line} ${ENDS_DAY}` : line };
  }
  return {
    title,
    line:
      action === 'admin_sign_out'
        ? 'Sign out without closing the register.'
        : 'Continue to POS or sign out of this account.',
  };
}
