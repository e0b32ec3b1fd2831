/*
 * Offers a link that deselects the current restaurant and reports a failure as a notice.
 */
import type { ComponentProps } from 'react';
import { selectRestaurant } from '@/session/data/signIn';
import { showFailure } from '@/ui/notices/showNotices';
import { AuthLink } from './AuthLink';

const changeLocation = () =>
  selectRestaurant(null).catch((error: unknown) => showFailure('Could not change location', error));

/**
 * The fixed label and handler come after the spread, so props cannot replace them.
 */
export function ChangeLocationLink(props: Omit<ComponentProps<typeof AuthLink>, 'label' | 'onPress'>) {
  return <AuthLink {...props} label="Change location" onPress={changeLocation} />;
}
