// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { callWebApi } from '@/backend/webApi';
import { createStore } from '@/lib/store';
import { type Till, TillContext } from '@/session/view/useTill';
import { noticeStore } from '@/ui/notices/showNotices';
import { ScreenFlagsContext } from '@/ui/screens/screenEffects';
import { renderUi } from '@/ui/testing/renderUi';
import { DeliverySettings } from './DeliverySettings';

vi.mock('@/backend/webApi', () => ({ callWebApi: vi.fn() }));

it('saves what staff have changed, and reopens no store that was closed while they were on another screen', async () => {
  const closed = { delivery_enabled: false, pickup_enabled: false, is_manually_closed: false };
  let settings: object = { ...closed, time_format: '24h' };
  let isAnswerLost = false;
  vi.mocked(callWebApi).mockImplementation(async (_path, { body }) => {
    settings = { ...settings, ...(body as object) };
    if (body && isAnswerLost) throw new Error('Connection unavailable.');
    return { settings };
  });
  const flags = createStore({ visible: true, refreshActive: true });
  const show = (isShown: boolean) => act(async () => flags.set({ visible: isShown, refreshActive: isShown }));
  renderUi(
    <TillContext value={{ restaurant: { id: 'r1' } } as Till}>
      <ScreenFlagsContext value={flags}>
        <DeliverySettings />
      </ScreenFlagsContext>
    </TillContext>,
  );
  fireEvent.click(await screen.findByRole('radio', { name: /12-hour/ }));

  await show(false);
  settings = { ...settings, is_manually_closed: true };
  await show(true);
  expect(screen.getByRole('status').textContent).toBe('Your changes are not saved yet.');
  isAnswerLost = true;
  await act(async () => fireEvent.click(screen.getByText('Save changes')));
  expect(settings).toMatchObject({ is_manually_closed: true, time_format: '12h' });
  expect(screen.getByRole('status').textContent).toContain('Connection unavailable.');

  await show(false);
  await show(true);
  expect(screen.queryByRole('status')).toBeNull();

  fireEvent.click(screen.getByRole('radio', { name: /24-hour/ }));
  await act(async () => {
    fireEvent.click(screen.getByText('Save changes'));
    flags.set({ visible: false, refreshActive: false });
  });
  expect(noticeStore.get()).toMatchObject([{ title: 'Check delivery settings', lasting: true }]);
});
