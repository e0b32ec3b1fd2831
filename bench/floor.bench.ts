/*
 * Times the floor plan's model code on a full room in two parts: an edit with its history and
 * saved draft, and the routing of one connector between two distant tables. The edits build on one
 * another, since each starts from the document that the last one left. The routes run over two
 * rooms that stay as they are, one with a way through and one without. Medians in milliseconds go
 * to the report, most of them with a budget.
 */
import { expect, it } from 'vitest';
import { routeJoinedGroups } from '@/floor/model/connectors/joinedLinks';
import { changeDocument, createDocument } from '@/floor/model/document/floorDocument';
import { serializeDocument } from '@/floor/model/document/floorDraft';
import type { FloorRoom } from '@/floor/model/floorRecords';
import { moveTables } from '@/floor/model/tables/tableEdits';
import { fullRoom, squareOf } from '@/floor/testing/floorFixtures';
import { obstacleOf } from '@/floor/view/drawing/elementOutlines';
import { figuresOf, medianMs } from './support/figures';

const report = figuresOf('Floor plan');

it('an edit with a full history', async () => {
  let document = createDocument(fullRoom());
  const edit = (run: number) => {
    const { room } = document;
    // The run number picks the table, so the room must hold one for every number that is passed
    // in.
    document = changeDocument(document, moveTables(room, [room.tables[run]!.id], { x: 20, y: 0 }));
    serializeDocument(document);
  };
  report('Edit of a full room, with its draft', await medianMs(edit, { warmUps: 100 }), {
    budget: 16,
    unit: 'ms',
  });
});

it('connectors across a full room', async () => {
  const room = fullRoom();
  const [first, last] = [room.tables[0]!, room.tables[194]!];
  // The new square starts 110 before the last table's position on both axes and measures 220,
  // which closes that table in. One shape makes way for it, so both rooms hold equally many
  // obstacles.
  const walledIn = { ...room, shapes: [...room.shapes!.slice(1), squareOf(last.x - 110, last.y - 110, 220)] };
  const route = (through: FloorRoom) =>
    routeJoinedGroups(through, [[first.id, last.id]], obstacleOf)[0]!.links[0]!.route;

  const outlines = () => [...room.tables, ...room.shapes!].map(obstacleOf);
  report('Outlines of 400 obstacles, once per room', await medianMs(outlines, { runs: 1, warmUps: 0 }), {
    unit: 'ms',
  });
  // Checked before the timing: more than two points mean that the route has to bend on its way,
  // and an empty one that the search found nothing.
  expect([route(room).length > 2, route(walledIn)]).toEqual([true, []]);
  report('Connector from corner to corner', await medianMs(() => route(room)), { budget: 50, unit: 'ms' });
  report('Connector with no route', await medianMs(() => route(walledIn)), { budget: 50, unit: 'ms' });
});
