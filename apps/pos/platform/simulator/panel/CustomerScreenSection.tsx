import { AppRegistry } from 'react-native';
import { useStore } from '@/lib/useStore';
import { customerDisplay, isScreenFaulty } from '../customerDisplay';
import { Row, Toggle } from './parts';

const SCREEN = { width: 1024, height: 600 };
const SCALE = 0.32;

/** Starts the registered root as the native module would. In the browser, running one answers its handle. */
function runSecondRoot(rootTag: HTMLDivElement) {
  const root = AppRegistry.runApplication('KorvelCustomerDisplay', { rootTag }) as unknown as {
    unmount(): void;
  };
  // One root cannot be taken down while another is drawing.
  return () => queueMicrotask(() => root.unmount());
}

export function CustomerScreenSection() {
  return (
    <>
      <div style={{ height: SCREEN.height * SCALE, overflow: 'hidden', borderRadius: 8 }}>
        <div
          ref={runSecondRoot}
          style={{ ...SCREEN, display: 'flex', scale: SCALE, transformOrigin: '0 0' }}
        />
      </div>
      <Row>
        <Toggle label="Screen disconnected" on={useStore(isScreenFaulty)} set={customerDisplay.setFaulty} />
      </Row>
    </>
  );
}
