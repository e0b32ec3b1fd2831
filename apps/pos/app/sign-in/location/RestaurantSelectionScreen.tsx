/*
 * Frames the shared location picker for a terminal and, when the account has no restaurants to
 * pick from, adds a link to use another account.
 */
import { RestaurantSelectionContent } from '@/session/view/RestaurantSelectionContent';
import { useAuth } from '@/session/view/useAuth';
import { AuthFrame } from '../frame/AuthFrame';
import { SignOutLink } from '../frame/SignOutLink';

export function RestaurantSelectionScreen() {
  // With one restaurant or more the footer is `false`, which renders no link.
  const hasNone = useAuth((state) => state.restaurants.length === 0);
  return (
    <AuthFrame
      title="Select location"
      description="This terminal will load the menu and staff PINs for the selected restaurant."
      maxWidth={430}
      verticallyCentered
      footer={hasNone && <SignOutLink label="Use another account" />}
    >
      <RestaurantSelectionContent />
    </AuthFrame>
  );
}
