import { useCallback, useEffect, useState } from 'react';
import { errorMessage } from '@/lib/errors';
import { control, selectedRestaurantId } from '../outsideWorld';
import { Action, Hint, Row, Toggle } from './parts';

type Switches = Record<'team' | 'reservations' | 'pinDisabled', boolean>;

const thisRegisterId = () => localStorage.getItem(`korvel-pos-register:${selectedRestaurantId()}`);
const announce = (topic: string) => () => control('revise-data', { topic });
const charge = (rate: number) => () => control('set-service-charge', { rate });

export function BackOfficeSection() {
  const [switches, setSwitches] = useState<Switches | null>(null);
  const [failure, setFailure] = useState('');
  const change = useCallback((changes: Partial<Switches>) => {
    control<Switches>('switches', { registerId: thisRegisterId(), ...changes }).then(setSwitches, (error) =>
      setFailure(errorMessage(error)),
    );
  }, []);
  useEffect(() => change({}), [change]);

  if (!switches) return <Hint>{failure}</Hint>;
  return (
    <>
      <Row>
        <Toggle label="Team shifts" on={switches.team} set={(team) => change({ team })} />
        <Toggle
          label="Reservations"
          on={switches.reservations}
          set={(reservations) => change({ reservations })}
        />
        <Toggle
          label="No PIN here"
          on={switches.pinDisabled}
          set={(pinDisabled) => change({ pinDisabled })}
        />
      </Row>
      <Hint>The tablet follows these within ten seconds.</Hint>
      <Row>
        <Action label="Charge 12.5% for service" run={charge(12.5)} />
        <Action label="No service charge" run={charge(0)} />
      </Row>
      <Row>
        <Action label="Announce a new menu" run={announce('menu')} />
        <Action label="Announce a new schedule" run={announce('reservations')} />
        <Action label="Announce new campaigns" run={announce('campaigns')} />
      </Row>
    </>
  );
}
