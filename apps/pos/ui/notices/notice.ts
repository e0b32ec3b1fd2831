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
  /** No other notice takes its place: for what staff must see to and could learn nowhere else. */
  lasting?: boolean;
  /** What it is about, if its title does not name that. A later one that shares any of this takes its place. */
  key?: string | string[];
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
