import { showNotices, withdraw } from './showNotices';

/** The problem that staff were last told of under each title, and may have dismissed. */
const told = new Map<string, string>();

/** For work that is retried every few seconds: a problem is told once, until it has passed. */
export function tellOfProblem(title: string, message: string): void {
  if (told.get(title) === message) return;
  told.set(title, message);
  showNotices([{ kind: 'error', lasting: true, title, message }]);
}

export function endProblem(title: string): void {
  if (told.delete(title)) withdraw(title);
}
