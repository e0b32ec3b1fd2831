// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { deferred } from '@/lib/deferred';
import type { PrintBatchResult } from '@/printing/model/jobs/printJob';
import { noticeStore } from '@/ui/notices/showNotices';
import { fakeFrames } from '@/ui/testing/frames';
import { renderUi } from '@/ui/testing/renderUi';
import { PrintReceiptButton } from './PrintReceiptButton';

it('gives the till back to staff when a printer has stopped answering', async () => {
  const wait = fakeFrames();
  // Left pending on purpose, as a printer that has gone silent would leave it.
  const late = deferred<PrintBatchResult>();
  renderUi(<PrintReceiptButton onPrint={() => late.promise} />);
  const button = screen.getByRole('button', { name: 'Print receipt' });
  fireEvent.click(button);
  await wait(500);
  fireEvent.click(screen.getByRole('button', { name: 'Print customer copy' }));
  // Long enough for the button to give up on the print, which is still unanswered.
  await wait(31_000);
  expect(screen.queryByRole('button', { name: 'Print customer copy' })).toBeNull();
  expect(button).toHaveProperty('disabled', false);
  // Staff are told while the outcome is still unknown.
  expect(noticeStore.get()).toMatchObject([
    { title: 'Printing', message: expect.stringContaining('not answering') },
  ]);

  const problem = { id: 7, state: 'blocked', error: 'Printer disconnected.' };
  // The answer comes after the button has given up, and must still reach staff.
  late.resolve(problem as PrintBatchResult);
  // Lets the callbacks of the settled promise run.
  await wait(0);
  // Matching an array also checks its length, so the late outcome has to replace the first notice
  // and not join it.
  expect(noticeStore.get(), 'once it will not print after all').toMatchObject([
    { title: 'Printing', message: expect.stringContaining('Print job 7: Printer disconnected') },
  ]);
});
