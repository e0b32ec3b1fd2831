// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { noticeStore } from '@/ui/notices/showNotices';
import { fakeFrames } from '@/ui/testing/frames';
import { renderUi } from '@/ui/testing/renderUi';
import { PrintReceiptButton } from './PrintReceiptButton';

it('gives the till back to staff when a printer has stopped answering', async () => {
  const wait = fakeFrames();
  renderUi(<PrintReceiptButton onPrint={() => new Promise(() => {})} />);
  const button = screen.getByRole('button', { name: 'Print receipt' });
  fireEvent.click(button);
  await wait(500);
  fireEvent.click(screen.getByRole('button', { name: 'Print customer copy' }));
  await wait(31_000);
  expect(screen.queryByRole('button', { name: 'Print customer copy' })).toBeNull();
  expect(button).toHaveProperty('disabled', false);
  expect(noticeStore.get()).toMatchObject([
    { title: 'Printing', message: expect.stringContaining('not answering') },
  ]);
});
