import { useState } from 'react';
import { useStore } from '@/lib/useStore';
import { type BoxFault, callerIdBox, phoneLine } from '../callerIdBox';
import { Action, Choice, Hint, Row, Toggle } from './parts';

const REGULAR = '07700 900123';

const FAULTS: Record<BoxFault, string> = {
  none: 'Working',
  permissionDenied: 'USB access refused',
  connectionError: 'Held by another app',
  invalidPacket: 'Garbles its reports',
  startFails: 'Driver fails to start',
};

function ring(caller: string) {
  if (!phoneLine.ring(caller)) throw new Error('The call did not reach the app. Is the till unlocked?');
}

export function PhoneSection() {
  const { pluggedIn, fault } = useStore(callerIdBox);
  const [caller, setCaller] = useState(REGULAR);
  return (
    <>
      <Row>
        <input
          aria-label="Caller’s number"
          value={caller}
          onChange={(event) => setCaller(event.target.value)}
        />
        <Action label="Ring" run={() => ring(caller)} />
        <Action label="Ring, number withheld" run={() => ring('')} />
      </Row>
      <Row>
        <Toggle
          label="Caller ID box plugged in"
          on={pluggedIn}
          set={(on) => (on ? phoneLine.plugIn() : phoneLine.unplug())}
        />
      </Row>
      <Choice label="Caller ID box" options={FAULTS} value={fault} set={phoneLine.setFault} />
      <Hint>
        {REGULAR} is a regular. Postcodes to try: EC1R 9ZA and N1 9ZB (in the delivery zones), E14 9ZD
        (journey pricing only), AL1 9ZE (too far).
      </Hint>
    </>
  );
}
