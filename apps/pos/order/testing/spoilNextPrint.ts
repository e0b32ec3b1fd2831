import type { Hardware } from '@/platform/testing/appProcess';

/** The next order cannot be frozen for printing, because the device fails to read which mode it is in. */
export function spoilNextPrint({ keyValue }: Pick<Hardware, 'keyValue'>): void {
  const read = keyValue.get.bind(keyValue);
  keyValue.get = (key) => {
    if (!key.includes('test-mode')) return read(key);
    keyValue.get = read;
    throw new Error('Disk failure');
  };
}
