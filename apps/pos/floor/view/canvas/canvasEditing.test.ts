/*
 * Drives the canvas editor with taps, drags and commands, without rendering anything. One host
 * object plays the owner of the room: the editor reads it through a getter, and its callbacks
 * write the selection, tool and changed room back to it. Each touch gets a scene built from that
 * host and the editor's store, so steps in a test build on one another and their order matters.
 */
import { describe, expect, it } from 'vitest';
import { createCanvasEditor } from '../../data/canvas/canvasEditor';
import type { EditorHost } from '../../data/canvas/editorCore';
import { POINT_REACH, sceneOf } from '../../model/canvas/canvasScene';
import type { DrawingAction } from '../../model/canvas/drawingCommand';
import { followDrag } from '../../model/canvas/followDrag';
import { hit, nearestWithin } from '../../model/canvas/hitTesting';
import { startDrag } from '../../model/canvas/startDrag';
import { type FloorRoom, type FloorTable, parseRoom } from '../../model/floorRecords';
import {
  fullRoom,
  pointOf,
  roomOf,
  shapeOf,
  squareOf,
  tableOf,
  type Xy,
  xyOf,
} from '../../testing/floorFixtures';
import { nearestPathPoint, shapePartAt } from '../drawing/canvasGeometry';

/** The canvas without its drawing: touches in world units at zoom 1, and a host that takes every valid edit. */
function canvasOf(room: FloorRoom, settings: Partial<EditorHost> = {}) {
  // Changed in place and never replaced, because the editor's getter, the scene and the returned
  // helpers all refer to this one object.
  const host: EditorHost = {
    room,
    selectedId: '',
    editing: true,
    tool: 'move',
    onSelect: (id) => Object.assign(host, { selectedId: id }),
    // What later steps see is the parsed room, not the object that the editor handed over.
    onChange: (changed) => Object.assign(host, { room: parseRoom(changed) }),
    onTool: (tool) => Object.assign(host, { tool }),
    ...settings,
  };
  const editor = createCanvasEditor(() => host, nearestPathPoint);
  const state = editor.store.get;
  // A function, since a scene kept from before a tap would lack the new selection, points and
  // room.
  const scene = () =>
    sceneOf(host, { drawing: !!state().drawing, pointIndices: state().pointSelection, zoom: 1 });
  return {
    host,
    state,
    table: () => host.room.tables[0]!,
    // The last shape, which is the one just drawn when a test draws.
    shape: () => host.room.shapes!.at(-1)!,
    command: (action: DrawingAction) => editor.obey({ roomId: room.id, action, sequence: 1 }),
    tap(...taps: Xy[]) {
      // One by one, so that each tap is tested against what the tap before it left.
      for (const point of taps.map(pointOf)) {
        const target = nearestWithin(scene().pointTargets, point, POINT_REACH);
        editor.tapCanvas({ point, zoom: 1, target, hit: hit(scene(), point, 1, shapePartAt) });
      }
    },
    /** Answers the kind of drag that it was. */
    drag(from: Xy, to: Xy) {
      // Gives nothing where the touch starts no edit. The room then stays as it is and the answer
      // is 'camera'.
      const drag = startDrag(scene(), pointOf(from), hit(scene(), pointOf(from), 1, shapePartAt).id, 1);
      const preview = drag && followDrag(drag, pointOf(from), pointOf(to));
      // A drag of points brings its own indexes, which become the selection. Any other drag keeps
      // the points selected before.
      if (drag && preview)
        editor.finishGesture(preview, 'indexes' in drag ? drag.indexes : state().pointSelection);
      return drag?.kind ?? 'camera';
    },
  };
}

describe('tables', () => {
  it('hits what lies on top, by its turned outline, and shapes only in the editor', () => {
    // Both tables share a centre. Turned by 90 degrees, B has its length of 100 running downwards,
    // and as the later of the two it lies on top.
    const [under, turned] = [tableOf('A'), tableOf('B', { width: 100, rotation: 90 })];
    const wall = shapeOf(
      [
        [0, 500],
        [900, 500],
      ],
      { thickness: 2 },
    );
    // A new canvas for each touch, so that no selection carries over from the one before.
    const picked = (at: Xy, editing = true) => {
      const canvas = canvasOf(roomOf([under, turned], [wall]), { editing });
      canvas.tap(at);
      return canvas.host.selectedId;
    };
    // The last touch on B falls between 69 and 71 below the centre, which is further down than B
    // would reach unturned.
    expect([picked([500, 500]), picked([500, 569]), picked([500, 571])]).toEqual([turned.id, turned.id, '']);
    // The wall is 2 thick yet is still hit 9 away from its line, and no longer at 11. Outside the
    // editor even a touch right on it selects nothing.
    expect([picked([100, 509]), picked([100, 511]), picked([100, 500], false)]).toEqual([wall.id, '', '']);
  });

  it('steps through the tools with each tap, and drags only a selected, unlocked table', () => {
    const canvas = canvasOf(roomOf([tableOf('T1')]));
    // The drag goes nowhere, as just its kind matters. The first finds nothing selected, the first
    // tap selects, and later taps change the tool. The fifth round meets the locked state, so the
    // drag falls to the camera, and one more tap leads back to moving.
    const kinds = Array.from({ length: 6 }, () => {
      const kind = canvas.drag([520, 500], [520, 500]);
      canvas.tap([500, 500]);
      return kind;
    });
    expect(kinds).toEqual(['camera', 'move', 'resize', 'rotate', 'camera', 'move']);
  });

  // Resizing holds the opposite edge still, so the centre moves by half the change. With the left
  // edge at 440, a width of 180 puts x at 530. Dragged past that edge, the table flips to its
  // other side and spans 380 to 440, hence x 410. The circle's bottom stays at 530, so a height of
  // 960 gives y 50. In the last resize a width of 120 would put the centre at 4020, outside the
  // world, and the table keeps its size.
  it.each<[EditorHost['tool'], Partial<FloorTable>, Xy, Xy, Partial<FloorTable>]>([
    ['move', {}, [500, 500], [533, 491], { x: 540, y: 500 }],
    ['move', { x: 3990 }, [3990, 500], [4200, 500], { x: 4000 }],
    ['resize', { width: 120 }, [550, 500], [600, 500], { width: 180, x: 530, seats_top: 3 }],
    ['resize', { width: 120 }, [550, 500], [350, 500], { width: 60, x: 410 }],
    ['resize', { rotation: 45 }, [520, 520], [562, 562], { width: 120, height: 60, x: 521, y: 521 }],
    ['resize', { shape: 'circle' }, [500, 480], [500, -2000], { width: 960, height: 960, y: 50 }],
    ['resize', { x: 3990 }, [4010, 500], [4070, 500], { width: 60, x: 3990 }],
    ['rotate', { rotation: 350 }, [520, 500], [587, 550], { rotation: 20 }],
    ['rotate', {}, [520, 500], [587, 450], { rotation: 330 }],
  ])('with the %s tool, %o dragged from %j to %j', (tool, fields, from, to, result) => {
    const table = tableOf('T1', fields);
    const canvas = canvasOf(roomOf([table]), { selectedId: table.id, tool });
    canvas.drag(from, to);
    // For the rotations, an offset of 87 by 50 from the centre is about 30 degrees. Added to 350
    // it wraps to 20, and taken from 0 it wraps to 330.
    expect(canvas.table()).toMatchObject(result);
  });

  it('drops a drag that ends while disabled, yet ends its preview', () => {
    const table = tableOf('T1');
    const canvas = canvasOf(roomOf([table]), { selectedId: table.id, disabled: true });
    canvas.drag([500, 500], [600, 500]);
    // The count still rises to 1, which is how the canvas learns that the preview is over.
    expect([canvas.table(), canvas.state().finishedDrags]).toEqual([table, 1]);
  });
});

describe('drawing', () => {
  it('snaps points, takes them back, and closes on the first one', () => {
    const canvas = canvasOf(roomOf());
    canvas.command('start');
    // The second tap falls on the first point again and adds nothing. `done` with a single point
    // does not end the drawing either, so the taps after it carry on from there.
    canvas.tap([219, 205], [210, 200]);
    canvas.command('done');
    canvas.tap([410, 215], [395, 405], [800, 800]);
    // Four points stand before this. Two undos leave two, and the redo brings back (400, 400) but
    // not (800, 800).
    for (const action of ['undo', 'undo', 'redo'] as const) canvas.command(action);
    // Close enough to the first point to close the shape instead of adding a fifth corner.
    canvas.tap([215, 215]);
    expect(canvas.shape()).toMatchObject({ id: canvas.host.selectedId, name: 'Shape 1', closed: true });
    expect(xyOf(canvas.shape().points)).toEqual([
      [200, 200],
      [400, 200],
      [400, 400],
    ]);
    // Closing also drops the undone point that could still have been redone.
    expect(canvas.state()).toMatchObject({ drawing: null, redoPoints: [] });
  });

  it('stops at a hundred points and at two hundred shapes', () => {
    // A full room has 200 shapes, so without its first there is space for exactly one more.
    const canvas = canvasOf(roomOf([], fullRoom().shapes!.slice(1)));
    canvas.command('start');
    // Spaced 40 apart, the last at x 4000, so that all lie in the world and it is the count that
    // stops the final one.
    canvas.tap(...Array.from({ length: 101 }, (_, index): Xy => [index * 40, 0]));
    expect(canvas.state().error).toBe('A shape can contain up to 100 points.');
    canvas.command('done');
    expect(canvas.shape().points).toHaveLength(100);
    // `done` has stored the 200th shape, so from here both starting and duplicating are refused,
    // each with its own message.
    canvas.command('start');
    expect(canvas.state()).toMatchObject({ drawing: null, error: 'This room already has 200 shapes.' });
    canvas.command('duplicate');
    expect(canvas.state().error).toBe('A room can contain up to 200 shapes.');
  });
});

describe('points', () => {
  function editedSquare() {
    const canvas = canvasOf(roomOf([], [squareOf(200, 200, 400)]));
    // The middle of the top side, away from the corners, so the shape is selected but no point is.
    canvas.tap([400, 200]);
    return canvas;
  }

  it('moves the whole shape until a point has been tapped, then points and corners', () => {
    const canvas = editedSquare();
    // Starts on a corner, yet with no point tapped the whole square goes along, and 33 becomes 30.
    expect(canvas.drag([200, 200], [233, 200])).toBe('move');
    canvas.tap([230, 200]);
    // Takes hold of the third corner, though the first was the one tapped, and makes it the
    // selected point. The 55 to the right comes out as 40.
    expect(canvas.drag([630, 600], [685, 600])).toBe('points');
    expect(canvas.state().pointSelection).toEqual([2]);
    // The handle lies 14 out from the first corner along each axis. It changes that corner's
    // radius alone, even with the third one selected.
    expect(canvas.drag([216, 186], [223, 193])).toBe('radius');
    expect(xyOf(canvas.shape().points)).toEqual([
      [230, 200],
      [630, 200],
      [670, 600],
      [230, 600],
    ]);
    expect(canvas.shape().cornerRadii).toEqual([24, 0, 0, 0]);
  });

  it('inserts a point on the outline, and lets go of everything on bare floor', () => {
    const canvas = editedSquare();
    // The first tap selects a corner. The second, slightly off the top side, puts a point on the
    // outline between the first two corners and clears the selection.
    canvas.tap([200, 200], [415, 203]);
    expect([canvas.shape().points[1], canvas.state().pointSelection]).toEqual([{ x: 400, y: 200 }, []]);
    canvas.tap([200, 200], [900, 900]);
    expect(canvas.host.selectedId).toBe('');
  });

  it('extends from an end, and closes only once there are three points', () => {
    const canvas = canvasOf(
      roomOf(
        [],
        [
          shapeOf([
            [0, 0],
            [400, 0],
          ]),
        ],
      ),
    );
    // Selects the line by its middle, then its right end. Tapping the other end asks to close the
    // shape, which two points do not allow.
    canvas.tap([200, 0], [400, 0], [0, 0]);
    expect(canvas.state()).toMatchObject({
      error: 'Add another point before closing this shape.',
      pointSelection: [],
    });
    // Picks up the right end again and goes on from each point as it is added. The tap at y 30
    // ends up level with the line at 0, and the last one closes the shape on its first point
    // without adding another.
    canvas.tap([400, 0], [790, 30], [800, 400], [0, 0]);
    expect(xyOf(canvas.shape().points)).toEqual([
      [0, 0],
      [400, 0],
      [800, 0],
      [800, 400],
    ]);
    // The error left by the refused attempt has to be gone once closing succeeds.
    expect([canvas.shape().closed, canvas.state().error]).toEqual([true, '']);
  });
});
