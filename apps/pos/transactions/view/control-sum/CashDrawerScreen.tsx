import { controlSumStageOf } from '@/session/model/authState';
import { useAuth } from '@/session/view/useAuth';
import { CloseoutSummaryScreen } from './CloseoutSummaryScreen';
import { ControlSumEntry } from './ControlSumEntry';

/** Holds the register while its day waits for a cash count, or for the closeout to be acknowledged. */
export function CashDrawerScreen() {
  const stage = useAuth(controlSumStageOf);
  if (!stage) return null;
  return stage === 'closeout_summary' ? (
    <CloseoutSummaryScreen />
  ) : (
    <ControlSumEntry key={stage} stage={stage} />
  );
}
