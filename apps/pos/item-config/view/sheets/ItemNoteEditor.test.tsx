// @vitest-environment jsdom
import { fireEvent, screen } from '@testing-library/react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { expect, it, vi } from 'vitest';
import { fakeFrames } from '@/ui/testing/frames';
import { renderUi } from '@/ui/testing/renderUi';
import { ItemNoteEditor } from './ItemNoteEditor';

const NO_INSETS = { top: 0, right: 0, bottom: 0, left: 0 };

it('stays open while busy and after a refused or failed save, closes once, and reopens afresh', async () => {
  const wait = fakeFrames();
  // The first save is refused and the second fails. Later calls answer undefined, which is not
  // false and therefore closes the sheet.
  const onSave = vi.fn().mockReturnValueOnce(false).mockRejectedValueOnce(new Error('Down.'));
  const onClose = vi.fn();
  const sheet = (visible: boolean, busy = false) => (
    <SafeAreaInsetsContext value={NO_INSETS}>
      <ItemNoteEditor {...{ visible, busy, onSave, onClose }} initialValue="Old" saveLabel="Save" />
    </SafeAreaInsetsContext>
  );
  async function press(...names: string[]) {
    for (const name of names) fireEvent.click(screen.getByRole('button', { name }));
    await wait(600);
  }

  const { rerender } = renderUi(sheet(true, true));
  await press('Close add note', 'Saving…');
  rerender(sheet(true));
  // The NUL and the lone surrogate are gone from the saved text, as are the outer spaces. The two
  // inner spaces stood on either side of the surrogate.
  fireEvent.change(screen.getByRole('textbox'), { target: { value: ' N\u0000ew \ud83c 🎂 ' } });
  await press('Save');
  await press('Save');
  expect(onSave.mock.calls).toEqual([['New  🎂'], ['New  🎂']]);
  expect(onClose).not.toHaveBeenCalled();

  // Both clicks are fired before the save's answer is handled, so two ways of closing compete and
  // only one may call onClose.
  await press('Save', 'Close add note');
  expect(onClose).toHaveBeenCalledOnce();

  rerender(sheet(false));
  expect(screen.queryByRole('textbox')).toBeNull();
  rerender(sheet(true));
  expect(screen.getByRole('textbox')).toHaveProperty('value', 'Old');
});
