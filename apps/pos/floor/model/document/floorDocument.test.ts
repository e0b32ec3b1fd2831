/*
 * Checks the undo history of a floor document and its stored draft form. The history tests build
 * documents through `changeDocument`, then undo, redo or save them; the draft tests send such
 * documents through text and back, or damage the text and expect an error.
 */
import { describe, expect, it } from 'vitest';
import { fullRoom, roomOf, tableOf } from '../../testing/floorFixtures';
import { addTable } from '../floorEditOperations';
import { moveTables } from '../tables/tableEdits';
import {
  acknowledge,
  changeDocument,
  createDocument,
  type FloorDocument,
  isDirty,
  travel,
} from './floorDocument';
import { restoreDocument, serializeDocument } from './floorDraft';

/**
 * Each round is one undo step that moves the first table 20 to the right.
 */
function nudged(document: FloorDocument, times = 1): FloorDocument {
  const room = moveTables(document.room, [document.room.tables[0]!.id], { x: 20, y: 0 });
  return times === 0 ? document : nudged(changeDocument(document, room), times - 1);
}

const fresh = () => createDocument(roomOf([tableOf('T1')]));

describe('history', () => {
  it('takes no step for the same content, and none for a room that breaks a rule', () => {
    const document = fresh();
    // The clone shares no record with the room, so content is compared by value, and the revision
    // and view do not count.
    expect(changeDocument(document, { ...structuredClone(document.room), revision: 9, viewport_x: 4 })).toBe(
      document,
    );
    // Names clash even when they differ only in case.
    expect(() => changeDocument(document, addTable(document.room, tableOf('t1')))).toThrow('must be unique');
    expect(() => changeDocument(document, addTable(document.room, tableOf('T2', { x: -1 })))).toThrow();
  });

  it('keeps a hundred steps, and forgets the redos at a new edit', () => {
    // The table starts at 500. Of 101 steps the oldest snapshot is dropped, so the past begins at
    // 520; the undo takes one of the 100 left.
    const undone = travel(nudged(fresh(), 101));
    expect([undone.past.length, undone.past[0]!.tables[0]!.x, undone.future.length]).toEqual([99, 520, 1]);
    expect(travel(undone, true).room.tables[0]!.x).toBe(2520);
    expect(nudged(undone).future).toEqual([]);
  });

  it('can be undone past a save, under the new revision', () => {
    const edited = nudged(fresh());
    const saved = acknowledge(edited, edited.room, 7);
    // The undo after the save is dirty because the saved content stays at the moved table.
    expect([isDirty(edited), isDirty(saved), isDirty(travel(saved))]).toEqual([true, false, true]);
    expect(travel(saved).room.revision).toBe(7);
  });
});

describe('drafts', () => {
  it('store each record once, and share it again when restored', () => {
    const document = travel(nudged(createDocument(fullRoom()), 3));
    const text = serializeDocument(document);
    // The 200 tables of the full room, plus one new record of the first table for each of the
    // three moves.
    expect(JSON.parse(text).tables).toHaveLength(203);
    const restored = restoreDocument(text);
    expect(restored).toEqual(document);
    expect(restored.future[0]!.tables[5]).toBe(restored.saved.tables[5]);
  });

  it('are read in the plain form too', () => {
    const document = nudged(fresh());
    expect(restoreDocument(JSON.stringify(document))).toEqual(document);
  });

  // The first two rows mix in a room with another id; the last names position 5 in a pool of one
  // table.
  it.each([
    ['Invalid saved draft', serializeDocument({ ...fresh(), saved: roomOf() })],
    ['Invalid draft history', serializeDocument({ ...fresh(), past: [roomOf()] })],
    ['expected object', serializeDocument(fresh()).replace('"tables":[0]', '"tables":[5]')],
  ])('fail whole with "%s"', (message, text) => {
    expect(() => restoreDocument(text)).toThrow(message);
  });
});
