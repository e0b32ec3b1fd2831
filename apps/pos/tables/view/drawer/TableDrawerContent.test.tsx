// @vitest-environment jsdom
import { setTimeout as pause } from 'node:timers/promises';
import { screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { type Till, TillContext } from '@/app/session/view/useTill';
import type { FloorTable } from '@/floor/model/floorRecords';
import { TouchGate } from '@/platform/TouchGate';
import { tapGuard } from '@/ui/taps/tapGuard';
import { renderUi } from '@/ui/testing/renderUi';
import { touch } from '@/ui/testing/touch';
import { loadSessionTickets, openSessionTicket } from '../../data/sessionTicketApi';
import type { TableSession } from '../../model/tableSession';
import { TableDrawerContent } from './TableDrawerContent';

vi.mock('@/app/backend/watchRealtime', () => ({ watchRealtime: () => () => {} }));
vi.mock('../../data/sessionTicketApi');

it('a tap meant for "New walk in" opens no ticket for guests whom another till has just seated', async () => {
  vi.mocked(loadSessionTickets).mockResolvedValue([]);
  const till = { restaurant: { id: 'r1' }, register: {}, staff: {} } as Till;
  const seats = { seats_top: 2, seats_right: 0, seats_bottom: 0, seats_left: 0 };
  const drawer = (session?: TableSession) => (
    <TouchGate judge={tapGuard}>
      <TillContext value={till}>
        <TableDrawerContent
          table={{ id: 't4', name: 'T4', ...seats } as FloorTable}
          session={session}
          availability={{ data: { timezone: 'UTC', reservations: [] }, error: '', refresh() {} }}
          onNewWalkIn={vi.fn()}
          onMove={vi.fn()}
          onEnded={vi.fn()}
          onCheckout={vi.fn()}
        />
      </TillContext>
    </TouchGate>
  );
  const { rerender } = renderUi(drawer());
  screen.getByRole('button', { name: 'New walk in' });
  rerender(drawer({ id: 's1', table: {} } as TableSession));
  await screen.findByRole('button', { name: 'Open ticket' });
  touch('Open ticket');
  expect(openSessionTicket).not.toHaveBeenCalled();

  await pause(5);
  vi.mocked(performance.now).mockReturnValue(performance.now() + 1_000);
  touch('Open ticket');
  expect(openSessionTicket).toHaveBeenCalled();
});
