import { useState } from 'react';
import { control } from '../outsideWorld';
import { Action, Hint, Row, Toggle } from './parts';

const TABLE = 'T3';

export function TableGuestsSection() {
  const [paid, setPaid] = useState(false);
  const order = (name: string) => () => control('order-by-qr', { table: TABLE, name, paid });
  return (
    <>
      <Row>
        <Toggle label="Pays at once" on={paid} set={setPaid} />
      </Row>
      <Row>
        <Action label="Noah orders by QR" run={order('Noah Bennett')} />
        <Action label="Isla orders by QR" run={order('Isla Reid')} />
        <Action label="They call for staff" run={() => control('call-staff', { table: TABLE })} />
      </Row>
      <Hint>They sit at {TABLE}, on the Restaurant screen.</Hint>
    </>
  );
}
