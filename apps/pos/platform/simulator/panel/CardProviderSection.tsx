import { control } from '../outsideWorld';
import { Action, Hint, Row } from './parts';

const dispute = (status: string) => () => control('dispute-payment', { status });

export function CardProviderSection() {
  return (
    <>
      <Row>
        <Action label="Settle refunds" run={() => control('settle-refunds')} />
        <Action label="Fail refunds" run={() => control('fail-refunds')} />
      </Row>
      <Hint>A refund made under Transactions stays in flight until then.</Hint>
      <Row>
        <Action label="Open a dispute" run={dispute('under_review')} />
        <Action label="Win it" run={dispute('won')} />
        <Action label="Lose it" run={dispute('lost')} />
      </Row>
      <Hint>Over the newest payment made by link or online.</Hint>
    </>
  );
}
