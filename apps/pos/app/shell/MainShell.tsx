import { memo, useDeferredValue, useMemo } from 'react';
import { Keyboard, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useStore } from '@/lib/useStore';
import { type Navigation, navigation, showScreen } from '@/session/data/navigation';
import { selectRestaurant } from '@/session/data/signIn';
import { lockStaff } from '@/session/data/staffLock';
import { isFloorScreen, type MainScreenId } from '@/session/model/mainScreens';
import { useAuth } from '@/session/view/useAuth';
import { useTill } from '@/session/view/useTill';
import { layout } from '@/ui/layout';
import { showFailure } from '@/ui/notices/showNotices';
import { Contained } from '@/ui/screens/Contained';
import { RetainedScreen } from '@/ui/screens/RetainedScreen';
import { userBadgeOf } from './model/userBadge';
import { BottomNavigation } from './navigation/BottomNavigation';
import { PosTestModeBanner } from './PosTestModeBanner';
import { MAIN_SCREENS } from './screens';

const SINGLE_SCREENS: MainScreenId[] = ['restaurant', 'settings', 'transactions', 'kds'];

function switchScreen(screen: MainScreenId) {
  Keyboard.dismiss();
  showScreen(screen);
}

function lock() {
  Keyboard.dismiss();
  lockStaff();
}

function switchLocation() {
  Keyboard.dismiss();
  selectRestaurant(null).catch(() => showFailure('Could not switch location', 'Please try again.'));
}

const Screens = memo(function Screens({ screen, floorMode, hasFloor }: Navigation & { hasFloor: boolean }) {
  return (
    <View testID="main-screens" style={layout.fill}>
      {SINGLE_SCREENS.map((id) => (
        <RetainedScreen key={id} active={id === screen}>
          <Contained>{MAIN_SCREENS[id]}</Contained>
        </RetainedScreen>
      ))}
      {hasFloor && (
        <RetainedScreen active={isFloorScreen(screen)}>
          <Contained>
            {MAIN_SCREENS[floorMode === 'reservation' ? 'reservations' : 'restaurant-floor']}
          </Contained>
        </RetainedScreen>
      )}
    </View>
  );
});

/** What staff work in. Every lock removes it, with all that its screens held. */
export function MainShell() {
  const { restaurant, staff } = useTill();
  const admin = useAuth((state) => state.admin);
  const reservationsEnabled = useAuth((state) => state.reservationsEnabled);
  const user = useMemo(() => userBadgeOf(admin, staff.fullName), [admin, staff]);
  const chosen = useStore(navigation);
  // The bar answers the tap at once; the screens follow when they have drawn.
  const shown = useDeferredValue(chosen);

  return (
    <SafeAreaView edges={['top', 'left', 'right']} style={layout.fill}>
      <PosTestModeBanner restaurantId={restaurant.id} />
      <Screens {...shown} hasFloor={reservationsEnabled} />
      <BottomNavigation
        activeScreen={chosen.screen}
        reservationsEnabled={reservationsEnabled}
        user={user}
        callsign={restaurant.friendlyId}
        onScreenChange={switchScreen}
        onUserPress={user.action === 'lock' ? lock : switchLocation}
      />
    </SafeAreaView>
  );
}
