import { toBase64 } from '@/lib/base64';
import type { PickedImage } from './imagePicker';
import { isSentToBackground } from './simulator/tablet';

export async function pickImage(): Promise<PickedImage | null> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' });
  // On a tablet the library is another app.
  isSentToBackground.set(true);
  await new Promise((closed) => {
    input.onchange = closed;
    input.oncancel = closed;
    input.click();
  });
  isSentToBackground.set(false);
  const file = input.files?.[0];
  return file ? { base64: toBase64(new Uint8Array(await file.arrayBuffer())) } : null;
}
