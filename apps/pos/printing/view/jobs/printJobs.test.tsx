// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, it, vi } from 'vitest';
import { TouchGate } from '@/platform/TouchGate';
import { tapGuard } from '@/ui/taps/tapGuard';
import { fakeFrames } from '@/ui/testing/frames';
import { renderUi } from '@/ui/testing/renderUi';
import { touch } from '@/ui/testing/touch';
import type { PrintJobSummary } from '../../model/jobs/printJob';
import { OperationsContext, useOperationGuard } from '../controls/operations';
import { JobDetails } from './JobDetails';
import { PrintJobs } from './PrintJobs';

vi.mock('../../data/sender/sendJob', () => ({ sendJob: () => new Promise(() => {}) }));

it('a job that has just come up under the finger is not opened', () => {
  const list = (...ids: number[]) => {
    const jobs = ids.map(
      (id) => ({ id, kind: 'kitchen', state: 'queued', created_at: '' }) as PrintJobSummary,
    );
    return (
      <TouchGate judge={tapGuard}>
        <PrintJobs restaurantId="here" jobs={jobs} loaded />
      </TouchGate>
    );
  };
  const { rerender } = renderUi(list(1));
  rerender(list(2, 1));
  touch('Print job 2');
  expect(screen.getByRole('button', { name: 'Print job 2' }).getAttribute('aria-expanded')).toBe('false');
});

function PrintingPage({ children }: { children: ReactNode }) {
  return <OperationsContext value={useOperationGuard(() => undefined)}>{children}</OperationsContext>;
}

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
