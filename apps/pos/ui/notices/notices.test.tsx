// @vitest-environment jsdom
import { act, fireEvent, screen } from '@testing-library/react';
import { Pressable } from 'react-native';
import { expect, it, vi } from 'vitest';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';
import { Text } from '../Text';
import { fakeFrames } from '../testing/frames';
import { rendersDuring } from '../testing/renderCounter';
import { renderUi } from '../testing/renderUi';
import { DismissibleError } from './DismissibleError';
import type { Notice } from './notice';
import { PosToastStack } from './PosToastStack';
import { SessionToastStack } from './SessionToastStack';
import { clearNotices, noticeStore, showNotices } from './showNotices';
import { swipeFlight } from './swipeFlight';
import { ErrorToast } from './useErrorToast';

const offline = createStore(false);
vi.mock('../usePosOffline', () => ({ usePosOffline: () => useStore(offline) }));

const isShown = (text: string) => screen.queryByText(text) !== null;

it('lets a small notice leave by itself and keeps a large one until it is dismissed', async () => {
  const wait = fakeFrames();
  const onDismiss = vi.fn();
  const retry = vi.fn();
  const notices: Notice[] = [
    { id: 1, kind: 'success', title: 'Ticket fired', onDismiss },
    {
      id: 2,
      kind: 'error',
      title: 'Printer offline',
      actions: [{ label: 'Retry', onPress: retry }],
      onDismiss,
    },
  ];
  renderUi(<PosToastStack notices={notices} />);

  expect(await rendersDuring(() => wait(4100))).toEqual({});
  await wait(200);
  expect(isShown('Ticket fired')).toBe(false);
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  expect(retry).toHaveBeenCalledOnce();
  expect(onDismiss).not.toHaveBeenCalled();

  fireEvent.click(screen.getByRole('button', { name: 'Dismiss notification' }));
  expect(isShown('Printer offline')).toBe(false);
  expect(onDismiss).toHaveBeenCalledOnce();
});

it('draws the newest of the lasting notices, and the one before as that goes', () => {
  const notices: Notice[] = [
    { id: 1, kind: 'error', title: 'Not printed', lasting: true },
    { id: 2, kind: 'error', title: 'Refund not confirmed', lasting: true },
    { id: 3, kind: 'info', title: 'Table joined' },
  ];
  const shown = () => notices.map(({ title }) => isShown(title));
  const { rerender } = renderUi(<PosToastStack notices={notices} />);
  expect(shown()).toEqual([false, true, true]);
  rerender(<PosToastStack notices={notices.slice(0, 1)} />);
  expect(shown()).toEqual([true, false, false]);
});

it('shrinks a lasting notice to its title once it can have been read, until staff ask for the rest', async () => {
  const wait = fakeFrames();
  const lasting = {
    id: 1,
    kind: 'error',
    title: 'Not printed',
    message: 'No paper.',
    lasting: true,
  } as const;
  renderUi(<PosToastStack notices={[lasting]} />);
  expect(isShown('No paper.')).toBe(true);
  await wait(8_100);
  expect(isShown('No paper.')).toBe(false);
  fireEvent.click(screen.getByRole('button', { name: 'Not printed' }));
  expect(isShown('No paper.')).toBe(true);
});

it('leaves what lasted before a layer opened to the screen beneath', () => {
  showNotices([{ kind: 'error', title: 'Not printed', lasting: true }]);
  showNotices([{ kind: 'info', title: 'Table joined' }]);
  renderUi(<SessionToastStack />);
  act(() => showNotices([{ kind: 'error', title: 'Refund not confirmed', lasting: true }]));
  expect(['Not printed', 'Refund not confirmed'].map(isShown)).toEqual([false, true]);
  act(clearNotices);
});

it('starts the count again when the text changes during the exit', async () => {
  const wait = fakeFrames();
  const stack = (title: string) => <PosToastStack notices={[{ id: 1, kind: 'info', title }]} />;
  const { rerender } = renderUi(stack('Printing'));
  await wait(4000);
  rerender(stack('Printed'));
  await wait(3000);
  expect(isShown('Printed')).toBe(true);
});

it('hides a failed load for good once the device goes offline, but not a payment error', () => {
  const stack = (message: string) => (
    <PosToastStack
      notices={[
        { id: 1, kind: 'error', title: 'Could not load customer', message },
        { id: 2, kind: 'error', title: 'Could not check payment', message },
      ]}
    />
  );
  const shown = () => ['Could not load customer', 'Could not check payment'].map(isShown);
  const { rerender } = renderUi(stack('Try again.'));
  expect(shown()).toEqual([true, true]);
  act(() => offline.set(true));
  act(() => offline.set(false));
  expect(shown()).toEqual([false, true]);
  rerender(stack('No such customer.'));
  expect(shown()).toEqual([true, true]);
});

it.each([
  ['a short slow drag springs back', [40, 0, 500, 0], null],
  ['a long drag leaves the way it went', [-60, 10, 100, 0], { x: -1280, y: 10 }],
  ['a flick leaves the way it was flicked', [30, -5, 100, -800], { x: 30, y: -800 }],
] as const)('%s', (_, [translationX, translationY, velocityX, velocityY], flight) => {
  const release = { translationX, translationY, velocityX, velocityY };
  expect(swipeFlight(release, { width: 1280, height: 800 })).toEqual(flight);
});

it('raises an error once, and again only after it has changed', () => {
  const error = (text: string) => <ErrorToast>{text && <Text>{text} Try again.</Text>}</ErrorToast>;
  const { rerender } = renderUi(error('No room.'));
  const [first] = noticeStore.get();
  expect(first).toMatchObject({ title: 'Something went wrong', message: 'No room. Try again.' });
  rerender(error('No room.'));
  expect(noticeStore.get()[0]).toBe(first);
  rerender(error(''));
  rerender(error('No room.'));
  expect(noticeStore.get()[0]).not.toBe(first);
});

it('closes an inline error without pressing what is around it, until its text changes', () => {
  const retry = vi.fn();
  const error = (count: number) => (
    <Pressable onPress={retry}>
      <DismissibleError>
        <Text>{count} links failed</Text>
      </DismissibleError>
    </Pressable>
  );
  const { rerender } = renderUi(error(2));
  fireEvent.click(screen.getByRole('button', { name: 'Dismiss message' }));
  rerender(error(2));
  expect(isShown('2 links failed')).toBe(false);
  expect(retry).not.toHaveBeenCalled();
  rerender(error(3));
  expect(isShown('3 links failed')).toBe(true);
});
