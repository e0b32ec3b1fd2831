import { expect, it } from 'vitest';
import { createQueuedSavedDraftWriter } from './savedDraftWriter';

/** Drafts are texts whose first letter is their tab. */
function recordingWriter(failing?: string) {
  const written: string[] = [];
  const { submit } = createQueuedSavedDraftWriter(
    async (draft: string) => {
      written.push(draft);
      if (draft === failing) throw new Error('No answer');
    },
    (draft) => draft.charAt(0),
  );
  return { written, submit };
}

it('writes only the newest of the drafts that wait for a tab, and nothing twice running', async () => {
  const { written, submit } = recordingWriter();
  await Promise.all(['a1', 'b1', 'a2', 'a3'].map((draft) => submit(draft)));
  await submit('a3');
  expect(written).toEqual(['a1', 'b1', 'a3']);
});

it('writes an undone change again when the change itself may have arrived', async () => {
  const { written, submit } = recordingWriter('a2');
  await submit('a1');
  await expect(submit('a2')).rejects.toThrow('No answer');
  await submit('a1');
  expect(written).toEqual(['a1', 'a2', 'a1']);
});
