import { MAX_TEXT_LENGTH, type ReceiptRow } from './receiptRow';

// Rows come back from storage and from the backend, so their declared types prove nothing.

const MAX_VALUE_LENGTH = 1000;
const QR_IMAGE = /^data:image\/png;base64,[A-Za-z0-9+/=]+$/;
const IMAGE_URL = /^(?:https:\/\/\S+|data:image\/(?:png|jpeg|webp|gif|svg\+xml);base64,[A-Za-z0-9+/=]+)$/;

const isText = (value: unknown, maxLength: number) => typeof value === 'string' && value.length <= maxLength;

export function checkTexts({ text, right }: ReceiptRow): void {
  if (!isText(text ?? '', MAX_TEXT_LENGTH) || !isText(right ?? '', MAX_VALUE_LENGTH)) {
    throw new Error('Invalid receipt text');
  }
}

export function checkAmounts(amounts: unknown): void {
  const isValid =
    Array.isArray(amounts) && amounts.length === 3 && amounts.every((each) => isText(each, MAX_VALUE_LENGTH));
  if (!isValid) throw new Error('Invalid receipt amounts');
}

export function checkQrCode(image: string, modules: number): void {
  if (!QR_IMAGE.test(image)) throw new Error('Invalid QR image');
  if (!Number.isInteger(modules) || modules < 21 || modules > 177) throw new Error('Invalid QR dimensions');
}

export function checkImageUrl(url: string): void {
  if (!IMAGE_URL.test(url)) throw new Error('Invalid logo URL');
}

export function checkBoldPrefix({ boldPrefix, text }: ReceiptRow): void {
  if (boldPrefix === undefined) return;
  if (typeof boldPrefix !== 'string' || !(text ?? '').startsWith(boldPrefix)) {
    throw new Error('Invalid receipt label');
  }
}
