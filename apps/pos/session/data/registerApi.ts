import { callRpc, firstRow } from '@/backend/rpc';
import { DEFAULT_CURRENCY } from '@/lib/currencyFormatting';
import type { AuthState } from '../model/authState';
import type {
  ControlSumStage,
  PosRegister,
  RegisterStatus,
  StaffAction,
  StaffActionResult,
  StaffMember,
} from '../model/register';

interface RegisterRow {
  id: string;
  restaurant_id: string;
  register_number: number;
  name: string;
}

interface PosRegisterState {
  status?: RegisterStatus | null;
  currency?: string | null;
  cash_register_id?: string | null;
  control_sum_stage?: ControlSumStage | null;
}

interface StaffRow {
  staff_id: string;
  full_name: string;
  role_name: string;
  role_color: string;
}

interface StaffActionRow extends StaffRow {
  register_status: RegisterStatus;
  day_started: boolean;
  attendance_status: string;
  event_title: string;
  event_message: string;
}

async function rowOf<Row>(name: string, params: object): Promise<Row | null> {
  return firstRow(await callRpc(name, params)) as Row | null;
}

/** The two parameters that every call about a register begins with. */
export const atRegister = (register: PosRegister) => ({
  p_restaurant_id: register.restaurantId,
  p_register_id: register.id,
});

export const callAtRegister = (name: string, register: PosRegister, params = {}): Promise<unknown> =>
  callRpc(name, { ...atRegister(register), ...params });

export async function readSwitch(name: string, params: object, signal?: AbortSignal): Promise<boolean> {
  return (await callRpc(name, params, signal)) === true;
}

export async function assignRegister(restaurantId: string, knownId: string | null): Promise<PosRegister> {
  const row = await rowOf<RegisterRow>('assign_pos_register', {
    p_restaurant_id: restaurantId,
    p_existing_register_id: knownId,
  });
  if (!row) throw new Error('No register was assigned.');
  return { id: row.id, restaurantId: row.restaurant_id, registerNumber: row.register_number, name: row.name };
}

export async function renameRegister(register: PosRegister, name: string): Promise<PosRegister> {
  const saved = await callRpc('rename_pos_register', { p_register_id: register.id, p_name: name });
  return { ...register, name: String(saved) };
}

export async function readRegisterState(
  restaurantId: string,
): Promise<Pick<AuthState, 'registerStatus' | 'locationCurrency' | 'heldStage'>> {
  const row = await rowOf<PosRegisterState>('get_pos_register_state', { p_restaurant_id: restaurantId });
  return {
    registerStatus: row?.status ?? 'closed',
    locationCurrency: row?.currency ?? DEFAULT_CURRENCY,
    heldStage: row?.control_sum_stage
      ? { stage: row.control_sum_stage, registerId: row.cash_register_id ?? null }
      : null,
  };
}

const staffFromRow = (row: StaffRow): StaffMember => ({
  id: row.staff_id,
  fullName: row.full_name,
  roleName: row.role_name,
  roleColor: row.role_color,
});

/** Null when the PIN was not accepted. */
export async function performStaffAction(
  register: PosRegister,
  { pin, action, occurredAt }: { pin: string; action: StaffAction; occurredAt?: string },
): Promise<StaffActionResult | null> {
  const params = { p_pin: pin, p_action: action, p_occurred_at: occurredAt ?? null };
  const answer = await callAtRegister('perform_pos_register_staff_action', register, params);
  const row = firstRow(answer) as StaffActionRow | null;
  return (
    row && {
      staff: staffFromRow(row),
      registerStatus: row.register_status,
      dayStarted: row.day_started,
      attendanceStatus: row.attendance_status,
      eventTitle: row.event_title,
      eventMessage: row.event_message,
    }
  );
}

/** The staff record under which the signed-in delegate's work is recorded. */
export async function readDelegateStaff(restaurantId: string): Promise<StaffMember | null> {
  const row = await rowOf<StaffRow>('verify_staff_pos_pin', { p_restaurant_id: restaurantId, p_pin: '' });
  return row && staffFromRow(row);
}

/** Answers the stage that the count was recorded for. */
export async function saveControlSum(register: PosRegister, amountMinor: number): Promise<string> {
  const answer = await callAtRegister('record_pos_control_sum', register, { p_amount_minor: amountMinor });
  const row = firstRow(answer) as { control_sum_stage: string } | null;
  if (!row) throw new Error('The control sum could not be saved.');
  return row.control_sum_stage;
}
