/** Fetches the drawing engine, several megabytes of WebAssembly. Nothing may import Skia until this is done. */
export async function loadSkia(): Promise<void> {
  const { startCanvasKit } = await import('./canvasKit.web');
  await startCanvasKit();
}
