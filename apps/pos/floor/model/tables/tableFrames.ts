import { lastIndexWhere } from '@/lib/binarySearch';

/** One state of a table, in force from its minute until the next frame's. */
export interface TableFrame {
  minute: number;
  /** Of the booking that holds the table, buffers included; absent while it is free. */
  status?: string;
  /** Never drawn: it tells apart two bookings in a row that would look alike. */
  label: string;
  initials: string;
  partySize?: number;
  /** In place of the colours that the status gives. */
  color?: string;
  textColor?: string;
}

/** The first letters of the first and last names, or the first two of a lone one. */
export function initialsOf(name: string): string {
  const [first = '', ...rest] = name.trim().split(/\s+/);
  return (rest.length > 0 ? first.charAt(0) + rest.at(-1)?.charAt(0) : first.slice(0, 2)).toUpperCase();
}

export const dottedInitials = (name: string): string => initialsOf(name).split('').join('.');

/** The index of the frame in force at that minute. */
export function frameAt(frames: readonly TableFrame[], minute: number): number {
  'worklet';
  return lastIndexWhere(frames.length, (index) => (frames[index]?.minute ?? Infinity) <= minute);
}
