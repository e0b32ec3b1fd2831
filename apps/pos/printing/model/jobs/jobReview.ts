import { isUnsent, type PrintJobState, type PrintJobSummary } from './printJob';

const STATE_LABELS: Record<PrintJobState, string> = {
  queued: 'Queued',
  blocked: 'Blocked',
  sending: 'Sending',
  sent: 'Sent',
  confirmed: 'Printed',
  unknown: 'Check paper',
  cancelled: 'Cancelled',
};

export const needsAttention = (job: PrintJobSummary) => isUnsent(job) || job.state === 'unknown';

export function jobBadgeText({ state, error }: PrintJobSummary): string {
  return state === 'unknown' && error?.includes('[USB_NOT_SENT]') ? 'Connection error' : STATE_LABELS[state];
}

export function jobHistoryLine({ attempts, parent_id, state }: PrintJobSummary): string {
  const facts = [
    `${attempts} send attempt${attempts === 1 ? '' : 's'}`,
    parent_id !== null && `Reprint of #${parent_id}`,
    state === 'sent' && 'Sent to printer; paper output is not confirmed.',
  ];
  return facts.filter(Boolean).join(' · ');
}

export function cancelledJobsText(count: number): string {
  if (count === 0) return 'No blocked print jobs to cancel.';
  return count === 1 ? '1 blocked print job cancelled.' : `${count} blocked print jobs cancelled.`;
}
