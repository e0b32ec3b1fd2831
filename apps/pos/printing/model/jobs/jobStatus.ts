import { customerErrorMessage, isUsbPermissionRequired } from '@/lib/posErrorMessages';
import { tabTypeLabels } from '@/tabs/model/tabTypes';
import { fulfillmentPrintType, fulfillmentWords } from '../documents/fulfillmentWords';
import { isDelivered, jobDocument, type PrintJob, printerDefinitelyNotSent } from './printJob';

type Outcome = Pick<PrintJob, 'id' | 'kind' | 'state' | 'error'>;

const NOUNS = { receipt: 'Receipt', kitchen: 'Kitchen ticket' };

/** What staff know the print as, such as "Kitchen ticket Dine in #17". */
export function jobTitle(job: PrintJob): string {
  const { rows, printType = '', reference } = jobDocument(job);
  const name = rows?.find(({ header }) => header)?.text ?? reference;
  const orderType = fulfillmentPrintType(printType);
  const shownName = orderType ? name.replace(fulfillmentWords[orderType], tabTypeLabels[orderType]) : name;
  return `${NOUNS[job.kind]} ${shownName}`;
}

const BLUETOOTH_CONNECT_CALL = "Call to function 'KorvelUsbPrinter.connectBluetooth'";

function singleJobStatus({ id, kind, state, error }: Outcome): string {
  if (state === 'sent') return `Sent to printer · #${id}.`;
  if (state === 'confirmed') return `Print confirmed · #${id}.`;
  if (state === 'cancelled') return `Print job ${id} was cancelled.`;

  const problem = customerErrorMessage(error ?? '');
  const nothingPrinted = printerDefinitelyNotSent(error) || error?.includes(BLUETOOTH_CONNECT_CALL);
  if (nothingPrinted && state === 'blocked') {
    return `${problem} Nothing was printed. The ${NOUNS[kind].toLowerCase()} is saved in Settings → Printing → Print jobs.`;
  }
  if (nothingPrinted && state === 'unknown') {
    return `${problem} Nothing was printed by this attempt. Open Settings → Printing → Print jobs to resolve #${id}.`;
  }
  if (state === 'unknown') {
    return [
      problem || 'The printer did not confirm delivery.',
      kind === 'receipt'
        ? 'Check whether the customer receipt printed.'
        : 'Check whether the kitchen ticket printed.',
      `In Settings → Printing → Print jobs, open #${id} and choose Confirm paper printed or Create reprint.`,
    ].join(' ');
  }
  // Most problems are sentences with a full stop of their own.
  return `Print job ${id}: ${problem.replace(/\.$/, '') || state}. Manage it in Settings.`;
}

/** What staff are told about a job or a batch. */
export function jobStatus(job: Outcome & { jobs?: readonly Outcome[] }): string {
  const { kind, state, error, jobs = [] } = job;
  if (state === 'blocked' && error && isUsbPermissionRequired(error)) return customerErrorMessage(error);
  if (jobs.length <= 1) return singleJobStatus(job);
  const sent = jobs.filter(isDelivered).length;
  if (sent === jobs.length) return `${NOUNS[kind]} sent to ${sent} printers.`;
  return `Sent to ${sent} of ${jobs.length} printers. ${singleJobStatus(job)}`;
}
