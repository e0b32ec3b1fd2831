import { useStore } from '@/lib/useStore';
import { printerBench } from '../printers/browserPrinters';
import { printerControls as controls } from '../printers/printerControls';
import {
  type PrinterName,
  type PrinterState,
  printerModels,
  printerNames,
  writeFaults,
} from '../printers/printerModels';
import { savedStore } from '../savedStore';
import { PAPER_CSS, Paper } from './Paper';
import { Action, Choice, Hint, Row, Toggle } from './parts';

const TRANSPORT_LABELS = { usb: 'USB', bluetooth: 'Bluetooth', builtin: 'in the terminal' };
const ATTACHED_LABELS = { usb: 'Plugged in', bluetooth: 'Switched on', builtin: 'Fitted' };
const SHOWN_WRITES = 12;

const shownPrinter = savedStore<PrinterName>('panel-printer', 'counter');

function PrinterChoice({ name }: { name: PrinterName }) {
  return (
    <select
      aria-label="Printer"
      value={name}
      onChange={(event) => shownPrinter.set(event.target.value as PrinterName)}
    >
      {printerNames.map((each) => {
        const { title, transport, width } = printerModels[each];
        return (
          <option key={each} value={each}>{`${title}: ${TRANSPORT_LABELS[transport]}, ${width} mm`}</option>
        );
      })}
    </select>
  );
}

function PrinterSwitches({ name, state }: { name: PrinterName; state: PrinterState }) {
  const { transport } = printerModels[name];
  return (
    <>
      <Row>
        <Toggle
          label={ATTACHED_LABELS[transport]}
          on={state.attached}
          set={(on) => (on ? controls.plugIn(name) : controls.unplug(name))}
        />
        {transport !== 'builtin' && (
          <Toggle
            label={transport === 'usb' ? 'Access granted' : 'Paired'}
            on={state.permitted}
            set={(permitted) => controls.set(name, { permitted })}
          />
        )}
      </Row>
      <Row>
        <Toggle
          label="Out of paper"
          on={state.paperOut}
          set={(paperOut) => controls.set(name, { paperOut })}
        />
        <Toggle
          label="Cover open"
          on={state.coverOpen}
          set={(coverOpen) => controls.set(name, { coverOpen })}
        />
      </Row>
      <Choice
        label="On a write"
        options={writeFaults}
        value={state.fault}
        set={(fault) => controls.set(name, { fault })}
      />
    </>
  );
}

function Drawer({ name, isOpen }: { name: PrinterName; isOpen: boolean }) {
  return (
    <Row>
      <svg width="64" height={isOpen ? 34 : 18} aria-hidden="true">
        <rect width="64" height="18" rx="3" fill="#3a3f4b" />
        <rect x="4" y="4" width="56" height={isOpen ? 29 : 11} rx="2" fill="#9aa1b1" />
        {isOpen &&
          [8, 21, 34, 47].map((x) => (
            <rect key={x} x={x} y="8" width="9" height="17" rx="1" fill="#6fcf97" />
          ))}
      </svg>
      <span role="status">{isOpen ? 'Drawer open' : 'Drawer closed'}</span>
      {isOpen && <Action label="Push it shut" run={() => controls.set(name, { drawerOpen: false })} />}
    </Row>
  );
}

export function PrintersSection() {
  const name = useStore(shownPrinter);
  const state = useStore(printerBench.states, (states) => states[name]);
  const writes = useStore(printerBench.received).filter(({ printer }) => printer === name);
  const newestFirst = writes.slice(-SHOWN_WRITES).reverse();
  return (
    <>
      <style>{PAPER_CSS}</style>
      <PrinterChoice name={name} />
      <Hint>The tablet sees it as “{printerModels[name].label}”.</Hint>
      <PrinterSwitches name={name} state={state} />
      <Drawer name={name} isOpen={state.drawerOpen} />
      <Row>
        <Action
          label="Set it up in the app"
          done="Done. It is in the app’s printing settings."
          run={() => controls.setUp(name, { settings: { drawerAutoOpen: true } })}
        />
        <Action label="Tear off the paper" run={() => controls.tearOff(name)} />
      </Row>
      <div className="roll">
        {newestFirst.map((received) => (
          <Paper key={`${received.id} ${received.complete}`} received={received} />
        ))}
      </div>
      {writes.length === 0 && <Hint>Nothing printed yet. The newest ticket appears on top.</Hint>}
    </>
  );
}
