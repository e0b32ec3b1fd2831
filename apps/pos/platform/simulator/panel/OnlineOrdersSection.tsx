import { useState } from 'react';
import { control } from '../outsideWorld';
import { Action, Hint, Row, Toggle } from './parts';

export function OnlineOrdersSection() {
  const [paid, setPaid] = useState(true);
  const [isTest, setIsTest] = useState(false);
  const place = (type: string) => () => control('place-online-order', { type, paid, isTest });
  return (
    <>
      <Row>
        <Toggle label="Paid online" on={paid} set={setPaid} />
        <Toggle label="Test order" on={isTest} set={setIsTest} />
      </Row>
      <Row>
        <Action label="Order a pickup" run={place('pickup')} />
        <Action label="Order a delivery" run={place('delivery')} />
      </Row>
      <Hint>It arrives on the Expedite screen.</Hint>
    </>
  );
}
