// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import type { Tab } from '@/tabs/model/tab';
import { renderUi } from '@/ui/testing/renderUi';
import { OrderHeader } from './OrderHeader';
import { AT_REST, type PanelActions } from './panelProps';

const title = 'T4 Upstairs bar #2';

function renderHeader(status = AT_REST) {
  const tab = { fulfillmentType: 'dine_in', displayName: 'T4 Upstairs bar', ticketCount: 2, guestCount: 2 };
  renderUi(
    <OrderHeader tab={tab as unknown as Tab} title={title} status={status} actions={{} as PanelActions} />,
  );
}

it('wraps a long title: only its end tells the T4 of one room from that of another, and ticket #1 from #2', () => {
  renderHeader();
  expect(getComputedStyle(screen.getByText(title)).whiteSpace).not.toBe('nowrap');
});

it('shows that the table is on its way while the ticket is still being saved', () => {
  renderHeader({ ...AT_REST, openingTable: true });
  expect(screen.getByRole('button', { name: 'Open table tickets', busy: true })).toBeTruthy();
});
