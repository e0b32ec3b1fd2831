import { AuthFrame } from '../frame/AuthFrame';
import { RestaurantSelectionContent } from './RestaurantSelectionContent';

export function RestaurantSelectionScreen() {
  return (
    <AuthFrame
      title="Select location"
      description="This terminal will load the menu and staff PINs for the selected restaurant."
      maxWidth={430}
      verticallyCentered
    >
      <RestaurantSelectionContent />
    </AuthFrame>
  );
}
