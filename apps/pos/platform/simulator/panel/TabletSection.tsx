/*
 * Renders the switches and buttons that act on the simulated tablet itself. The switches show what
 * the two stores hold and change it through `tablet`, so they also follow changes made elsewhere.
 */
import { useStore } from '@/lib/useStore';
import { isNetworkCut, isSentToBackground, tablet } from '../tablet';
import { Action, Hint, Row, Toggle } from './parts';

export function TabletSection() {
  return (
    <>
      <Row>
        <Toggle label="Network cut" on={useStore(isNetworkCut)} set={tablet.setNetworkCut} />
        <Toggle label="App in the background" on={useStore(isSentToBackground)} set={tablet.setBackground} />
      </Row>
      <Row>
        <Action label="Press back" run={tablet.pressBack} />
        <Action label="Restart the app" run={tablet.restart} />
      </Row>
      <Hint>Escape is the back button. Another browser profile is another tablet.</Hint>
    </>
  );
}
