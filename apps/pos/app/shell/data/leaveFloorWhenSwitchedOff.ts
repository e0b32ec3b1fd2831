import { joined, type Unsubscribe } from '@/lib/listeners';
import { navigation, showScreen } from '@/session/data/navigation';
import { session } from '@/session/data/sessionStore';
import { isFloorScreen } from '@/session/model/mainScreens';
import { tableToOpen, walkInRequest } from '@/tabs/data/handOffs';

/** With reservations switched off there is no floor plan, to show or to hand anything to. */
export function leaveFloorWhenSwitchedOff(): Unsubscribe {
  function check() {
    if (session.get().reservationsEnabled || !isFloorScreen(navigation.get().screen)) return;
    showScreen('restaurant');
    walkInRequest.clear();
    tableToOpen.clear();
  }
  return joined([session.subscribe(check), navigation.subscribe(check)]);
}
