// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { roomOf } from '../../testing/floorFixtures';
import { useCanvasCamera } from './useCanvasCamera';

// The view goes through moveCamera, which reports it once. Clearing the mock leaves just the
// report made by the effect that runs when editing turns true, and that one must carry the moved
// view, not the starting one.
it('tells its host its own view again when the editor opens, since another canvas may have moved', () => {
  const host = { room: roomOf(), selectedId: '', onSelect: vi.fn(), onCamera: vi.fn() };
  const { result, rerender } = renderHook((editing: boolean) => useCanvasCamera({ ...host, editing }), {
    initialProps: false,
  });
  const view = { x: -900, y: 40, zoom: 0.5 };
  act(() => result.current.moveCamera(view));
  host.onCamera.mockClear();
  rerender(true);
  expect(host.onCamera.mock.calls).toEqual([[host.room.id, view]]);
});
