export type NoticeKind = 'info' | 'staff' | 'break' | 'error' | 'success' | 'register';

export interface NoticeAction {
  /** Unique within its notice. */
  label: string;
  onPress(): void;
  disabled?: boolean;
}

export interface Notice {
  id: number;
  kind: NoticeKind;
  title: string;
  message?: string;
  /** A large notice, like a lasting one or one with actions, stays until it is dismissed. */
  size?: 'large';
  /** Later notices join it rather than replace it: for news about money that staff must not miss. */
  lasting?: boolean;
  /** Of a lasting one, which may be read hours later, when other guests sit at the table that it names. */
  raisedAt?: number;
  /** Until then nobody can have read it, and a later notice of something else joins it. */
  unreadUntil?: number;
  /** Of a lasting one: it is taken back, and raised again, by the work that it tells of, and need not outlive the app. */
  isPassing?: boolean;
  /** The order that it tells of, if each order's news counts. */
  order?: string;
  /** The trouble whose end takes it back, unless its title names that. */
  trouble?: string;
  /** A lasting one that is on record already, and is shown once the app has restarted. */
  isUnseen?: boolean;
  actions?: NoticeAction[];
  onPress?(): void;
  onDismiss?(): void;
  /** Raised by background work rather than by something staff did. */
  background?: boolean;
}

export const isPersistent = ({ size, lasting, actions }: Notice): boolean =>
  size === 'large' || !!lasting || !!actions?.length;

/** A notice as it is raised, before it has its id. */
export type NoticeInput = Omit<Notice, 'id'>;
