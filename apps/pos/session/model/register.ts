export const PIN_LENGTH = 4;

export interface PosRegister {
  id: string;
  restaurantId: string;
  registerNumber: number;
  name: string;
}

export interface StaffMember {
  id: string;
  fullName: string;
  roleName: string;
  roleColor: string;
}

export type RegisterStatus = 'open' | 'closed';

/** The cash count that a register waits for, or the report that follows the closing one. */
export type ControlSumStage = 'opening' | 'closing' | 'closeout_summary';

export type StaffAction = 'unlock' | 'clock_in' | 'clock_out' | 'toggle_break' | 'close_register';

export interface StaffActionResult {
  staff: StaffMember;
  registerStatus: RegisterStatus;
  /** This unlock opened a new register day. */
  dayStarted: boolean;
  attendanceStatus: string;
  eventTitle: string;
  eventMessage: string;
}
