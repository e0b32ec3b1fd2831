/*
 * Offers a link that signs out and reports a failure as a notice; the caller chooses its label.
 */
import type { ComponentProps } from 'react';
import { signOut } from '@/session/data/signIn';
import { showFailure } from '@/ui/notices/showNotices';
import { AuthLink } from './AuthLink';

const leave = () => signOut().catch((error: unknown) => showFailure('Could not sign out', error));

export function SignOutLink(props: Omit<ComponentProps<typeof AuthLink>, 'onPress'>) {
  return <AuthLink {...props} onPress={leave} />;
}
