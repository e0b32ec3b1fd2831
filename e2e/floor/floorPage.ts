import { type Point, swipe, tapAt, touch } from '@e2e/support/fingers';
import type { ScreenLabel, Till } from '@e2e/support/till';
import type { TestRestaurant } from '@local-backend/testing/createRestaurant';
import { expect } from '@playwright/test';
import { restoreDocument } from '@/floor/model/document/floorDraft';
import { withCamera } from '@/floor/model/roomCamera';
import { fullRoom, type Xy } from '@/floor/testing/floorFixtures';
import type { FloorCamera } from '@/lib/camera';

export const SEEDED_CAMERA: FloorCamera = { x: -120, y: -126, zoom: 0.8 };

/** Fills the first room with 200 tables and 200 shapes. */
export function saveFullRoom({ restaurantId, seeded, rpc }: TestRestaurant) {
  const room = withCamera({ ...fullRoom(), id: seeded.floor.rooms[0]!.id }, SEEDED_CAMERA);
  return rpc('overwrite_pos_floor_room', { p_restaurant_id: restaurantId, p_room: room });
}

/** Opens a screen with the floor on it and gives fingers that work in the world units of its first room. */
export async function openFloor(
  till: Till,
  { restaurantId, seeded }: TestRestaurant,
  screen: ScreenLabel = 'Restaurant',
) {
  const { page } = till;
  const canvas = page.getByRole('img', { name: /^Room canvas/ });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const draftKey = `korvel-floor-draft:v1:${restaurantId}:${seeded.floor.rooms[0]!.id}`;
  const stored = (key: string) => page.evaluate((name) => localStorage.getItem(name), key);
  const camera = async (): Promise<FloorCamera> =>
    JSON.parse((await stored(`${draftKey}:camera`)) ?? 'null') ?? SEEDED_CAMERA;

  /** Waits until the canvas is uncovered and has taken in the last edit. */
  async function onScreen([x, y]: Xy): Promise<Point> {
    await canvas.hover({ trial: true });
    const [box, view] = [(await canvas.boundingBox())!, await camera()];
    return { x: box.x + view.x + x * view.zoom, y: box.y + view.y + y * view.zoom };
  }

  await till.goTo(screen);
  await expect(canvas).toBeVisible({ timeout: 20_000 });

  return {
    canvas,
    button,
    camera,
    onScreen,
    /** The room being edited, as the device has stored it. */
    draft: async () => restoreDocument((await stored(draftKey))!).room,
    expectInfo: (text: string) =>
      expect(page.getByText(text, { exact: true }).filter({ visible: true })).toBeVisible(),
    /** Watches every frame from before the action, since a notice leaves by itself. */
    async expectNotice(text: string, action: () => Promise<void>) {
      const seen = page.waitForFunction((words) => document.body.textContent?.includes(words), text, {
        timeout: 60_000,
      });
      await Promise.all([seen, action()]);
    },
    /** Whether the blue of a selected group's connectors shows anywhere between two world corners. */
    async showsBlue(from: Xy, to: Xy) {
      const [start, end] = [await onScreen(from), await onScreen(to)];
      const picture = await page.screenshot({
        clip: { ...start, width: end.x - start.x, height: end.y - start.y },
      });
      return page.evaluate(
        async (bytes) => {
          const image = await createImageBitmap(new Blob([new Uint8Array(bytes)]));
          const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
          context.drawImage(image, 0, 0);
          const { data } = context.getImageData(0, 0, image.width, image.height);
          return data.some((red, at) => at % 4 === 0 && data[at + 2]! - red > 80);
        },
        [...picture],
      );
    },
    async add(choice: 'Round table' | 'Square table' | 'Add shape') {
      await button('New table').click();
      await button(choice).click();
    },
    async tap(...points: Xy[]) {
      for (const point of points) await tapAt(page, await onScreen(point));
    },
    async drag(from: Xy, to: Xy) {
      const [start, end] = [await onScreen(from), await onScreen(to)];
      await swipe(page, start, { x: end.x - start.x, y: end.y - start.y }, 4);
    },
    /** Spreads two fingers about a world point, from 100 points apart. */
    async pinch(centre: Xy, scale: number) {
      const { x, y } = await onScreen(centre);
      const apart = (spread: number) => [
        { x: x - spread / 2, y },
        { x: x + spread / 2, y },
      ];
      const [first, second] = apart(100) as [Point, Point];
      const fingers = await touch(page, first);
      await fingers.add(second);
      await fingers.moveTo(apart(100 * scale), 4);
      await fingers.lift();
    },
  };
}
