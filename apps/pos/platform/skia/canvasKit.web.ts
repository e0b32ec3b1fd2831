import CanvasKitInit from 'canvaskit-wasm/bin/full/canvaskit';

async function start() {
  const engine = await CanvasKitInit({ locateFile: (file) => `/${file}` });
  // Skia takes the engine from the global object as it is imported.
  Object.assign(globalThis, { CanvasKit: engine });
}

let started: Promise<void> | undefined;

export function startCanvasKit(): Promise<void> {
  started ??= start().catch((error) => {
    started = undefined;
    throw error;
  });
  return started;
}
