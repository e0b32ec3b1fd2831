import type { Bitmap } from './rasterBytes';

/** Generous, so that thin strokes and grey rules still burn. */
const INK_BELOW = 176;
const DITHER = [0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5];

/** Lays the page out, unseen and with scripts off, to learn its height and where its pictures are. */
async function layOut(html: string, width: number) {
  const frame = document.createElement('iframe');
  frame.sandbox.add('allow-same-origin');
  frame.style.cssText = `position:fixed;visibility:hidden;border:0;width:${width}px;height:1px`;
  frame.srcdoc = html;
  await new Promise((loaded) => {
    frame.onload = loaded;
    document.documentElement.append(frame);
  });
  try {
    const page = frame.contentDocument;
    if (!page) throw new Error('The receipt could not be laid out.');
    await Promise.all([...page.fonts].map((font) => font.load()));
    return {
      height: Math.max(1, Math.ceil(page.documentElement.getBoundingClientRect().height)),
      pictures: [...page.querySelectorAll('.logo img, .brand img')].map((image) =>
        image.getBoundingClientRect(),
      ),
      markup: new XMLSerializer().serializeToString(page.documentElement),
    };
  } finally {
    frame.remove();
  }
}

async function paint(markup: string, width: number, height: number): Promise<Uint8ClampedArray> {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><foreignObject width="100%" height="100%">${markup}</foreignObject></svg>`;
  const image = new Image();
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
  await image.decode();
  const canvas = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!canvas) throw new Error('The receipt could not be drawn.');
  canvas.fillStyle = '#fff';
  canvas.fillRect(0, 0, width, height);
  canvas.drawImage(image, 0, 0);
  return canvas.getImageData(0, 0, width, height).data;
}

/** The page in black and white dots. Text is cut at a threshold, to stay sharp; pictures are dithered. */
export async function rasterise(html: string, width: number): Promise<Bitmap> {
  const { height, pictures, markup } = await layOut(html, width);
  const pixels = await paint(markup, width, height);
  const bits = new Uint8Array((width / 8) * height);
  for (let y = 0; y < height; y++) {
    const isPicture = pictures.some(({ top, bottom }) => y >= top && y < bottom);
    for (let x = 0; x < width; x++) {
      const dot = y * width + x;
      const threshold = isPicture ? 16 * (DITHER[(y % 4) * 4 + (x % 4)] ?? 0) + 8 : INK_BELOW;
      // The page has only greys, so one channel tells its brightness.
      if ((pixels[dot * 4 + 1] ?? 255) < threshold)
        bits[dot >> 3] = (bits[dot >> 3] ?? 0) | (0x80 >> (x % 8));
    }
  }
  return { width, height, bits };
}
