// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, it, vi } from 'vitest';
import { fakeFrames } from '@/ui/testing/frames';
import { renderUi } from '@/ui/testing/renderUi';
import type { PrintJobSummary } from '../../model/jobs/printJob';
import { OperationsContext, useOperationGuard } from '../controls/operations';
import { JobDetails } from './JobDetails';

// A send that never settles stands for the silent printer. Vitest hoists this call above the
// imports, so the component picks up the replacement.
vi.mock('../../data/sender/sendJob', () => ({ sendJob: () => new Promise(() => {}) }));

/**
 * Supplies the operations context that the job's controls read, with a real guard behind it.
 */
function PrintingPage({ children }: { children: ReactNode }) {
  return <OperationsContext value={useOperationGuard(() => undefined)}>{children}</OperationsContext>;
}

// The send is still pending after 31 seconds, yet the button for the current assignment must be
// enabled again.
it('a ticket that waits behind a silent printer can still be given to another', async () => {
  const wait = fakeFrames();
  const job = { id: 1, restaurant_id: 'here', state: 'queued', created_at: '' } as PrintJobSummary;
  renderUi(
    <PrintingPage>
      <JobDetails job={job} />
    </PrintingPage>,
  );
  fireEvent.click(screen.getByRole('button', { name: 'Send / retry' }));
  await wait(31_000);
  expect(screen.getByRole('button', { name: 'Use current assignment' })).toHaveProperty('disabled', false);
});
