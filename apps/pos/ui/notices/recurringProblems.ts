import type { NoticeInput } from './notice';
import { showNotices, withdraw } from './showNotices';

/** The problems that staff have been told of under each title, and may have dismissed. */
const told = new Map<string, Set<string>>();

/** For work that is tried again and again, with problems that come and go: each is told once, until `endProblem`. */
export function tellOfProblem(
  title: string,
  message: string,
  look: Partial<NoticeInput> = { lasting: true },
): void {
  const known = told.get(title) ?? new Set();
  if (known.has(message)) return;
  told.set(title, known.add(message));
  showNotices([{ kind: 'error', title, message, ...look }]);
}

export function endProblem(title: string): void {
  if (told.delete(title)) withdraw(title);
}
