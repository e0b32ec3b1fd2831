import type { AdminAccount } from '@/session/model/account';

/** Who the navigation bar says is at the register, and what pressing the name does. */
export interface UserBadge {
  initials: string;
  name: string;
  action: 'lock' | 'switch-location';
}

const wordsOf = (name: string) => name.split(/\s+/).filter(Boolean);
const initialOf = (word: string) => ([...word][0] ?? '').toUpperCase();

export function userBadgeOf(admin: Pick<AdminAccount, 'role'> | null, staffName: string): UserBadge {
  if (admin?.role === 'superadmin') return { initials: 'SA', name: 'Superadmin', action: 'switch-location' };
  if (admin?.role === 'reseller') return { initials: 'R', name: 'Reseller', action: 'switch-location' };
  return {
    initials: wordsOf(staffName).slice(0, 2).map(initialOf).join(''),
    name: staffName,
    action: 'lock',
  };
}

/** The first name and the last name's initial. */
export function shortName(name: string): string {
  const [first = '', ...others] = wordsOf(name);
  const last = others.at(-1);
  return last ? `${first} ${initialOf(last)}.` : first;
}
