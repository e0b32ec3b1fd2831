// @vitest-environment jsdom
import { screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { renderUi } from '@/ui/testing/renderUi';
import type { Tab } from '../../model/tab';
import { OrderHeader } from './OrderHeader';
import { AT_REST, type PanelActions } from './panelProps';

it('wraps a long title: only its end tells the T4 of one room from that of another, and ticket #1 from #2', () => {
  const tab = { fulfillmentType: 'dine_in', displayName: 'T4 Upstairs bar', ticketCount: 2, guestCount: 2 };
  const title = 'T4 Upstairs bar #2';
  renderUi(
    <OrderHeader tab={tab as unknown as Tab} title={title} status={AT_REST} actions={{} as PanelActions} />,
  );
  expect(getComputedStyle(screen.getByText(title)).whiteSpace).not.toBe('nowrap');
});
