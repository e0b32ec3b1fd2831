// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { TouchGate } from '@/platform/TouchGate';
import { tapGuard } from '@/ui/taps/tapGuard';
import { renderUi } from '@/ui/testing/renderUi';
import { touch } from '@/ui/testing/touch';
import type { PrintJobSummary } from '../../model/jobs/printJob';
import { PrintJobs } from './PrintJobs';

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
