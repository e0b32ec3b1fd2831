/*
 * Shows the history and the error of one print job, with the actions its state allows. An unsent
 * job can be sent, moved to the current assignment or cancelled; one that may have printed can be
 * confirmed or reprinted. No copy of the job is kept here, so the buttons change once the caller
 * passes an updated one.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { layout } from '@/ui/layout';
import { DismissibleError } from '@/ui/notices/DismissibleError';
import { showNotices } from '@/ui/notices/showNotices';
import { Text } from '@/ui/Text';
import { markJob, reassignUnsentJob, reprintJob } from '../../data/jobs/jobActions';
import { sendJob } from '../../data/sender/sendJob';
import { jobHistoryLine } from '../../model/jobs/jobReview';
import { jobStatus } from '../../model/jobs/jobStatus';
import { isUnsent, mayHavePrinted, type PrintJobSummary } from '../../model/jobs/printJob';
import { PageButton } from '../controls/buttons';
import { usePrintingTheme } from '../controls/printingTheme';
import { Hint } from '../controls/texts';
import { ReprintForm } from './ReprintForm';

/**
 * That `sendJob` returns does not mean the job went out: only the state 'sent' gives a success
 * notice, and any other gives an error notice with the job's status. If it rejects, no notice
 * comes from here and the error passes to the caller.
 */
async function sendAndReport({ restaurant_id, id }: PrintJobSummary) {
  const job = await sendJob(restaurant_id, id);
  showNotices([
    { kind: job.state === 'sent' ? 'success' : 'error', title: 'Printing', message: jobStatus(job) },
  ]);
}

/**
 * Does not send. The job waits for a separate press on 'Send / retry', as the notice tells staff.
 */
async function reassign({ restaurant_id, id }: PrintJobSummary) {
  await reassignUnsentJob(restaurant_id, id);
  const message = 'Unsent job updated to the current printer settings. Tap Send / retry when ready.';
  showNotices([{ kind: 'success', title: 'Printing', message }]);
}

/** What became of a job, and what its state still allows. */
export function JobDetails({ job }: { job: PrintJobSummary }) {
  const { warning } = usePrintingTheme();
  const [isReprinting, setReprinting] = useState(false);
  const { restaurant_id: restaurantId, id } = job;

  // What gets sent is the job that `reprintJob` returns, not the one shown. The form closes once
  // that copy exists and before it is sent, so a failed sending does not leave the form open for a
  // second copy. If making the copy fails, the form stays.
  async function reprint(reason: string) {
    const copy = await reprintJob(restaurantId, id, reason);
    setReprinting(false);
    await sendAndReport(copy);
  }

  // A confirmed job loses the confirm button but can still be reprinted. `!!` turns the error into
  // a boolean, so that an empty one is not handed to the `View` as a bare string, which React
  // Native wants inside a `Text`.
  return (
    <View style={styles.details}>
      <Hint>{jobHistoryLine(job)}</Hint>
      {!!job.error && (
        <DismissibleError>
          <Text size={14} lineHeight={20} color={warning}>
            {customerErrorMessage(job.error)}
          </Text>
        </DismissibleError>
      )}
      <View style={[layout.row, styles.actions]}>
        {isUnsent(job) && (
          <>
            <PageButton label="Send / retry" action={() => sendAndReport(job)} />
            <PageButton label="Use current assignment" action={() => reassign(job)} />
            <PageButton label="Cancel job" action={() => markJob(restaurantId, id, 'cancelled')} />
          </>
        )}
        {mayHavePrinted(job) && job.state !== 'confirmed' && (
          <PageButton label="Confirm paper printed" action={() => markJob(restaurantId, id, 'confirmed')} />
        )}
        {mayHavePrinted(job) && <PageButton label="Create reprint" action={() => setReprinting(true)} />}
      </View>
      {isReprinting && <ReprintForm reprint={reprint} />}
    </View>
  );
}

/**
 * `flexWrap` moves buttons that do not fit onto a further line.
 */
const styles = StyleSheet.create({
  details: { gap: 10, padding: 14, paddingTop: 0 },
  actions: { flexWrap: 'wrap', gap: 8 },
});
