import { expect, test } from 'vitest';
import { profileOf } from '@/platform/simulator/printers/printerModels';
import { testTicket } from '../../model/printers/textTickets';
import { printingDevice } from '../../testing/printingDevice';

test('two presses of the feed button share one access prompt, and store no job', async () => {
  const { app, printers, states } = await printingDevice({});
  await Promise.all([0, 8].map((feedLines) => app.feedPrinter({ ...profileOf('counter'), feedLines })));
  expect(printers.android.asked).toHaveLength(1);
  expect(printers.writes()).toEqual([
    [0x1b, 0x64, 4],
    [0x1b, 0x64, 8],
  ]);
  expect(await states()).toEqual([]);
});

test('no prompt is shown while the app is in the background', async () => {
  const { app, device, printers } = await printingDevice({});
  device.setAppState('background');
  await expect(app.feedPrinter(profileOf('counter'))).rejects.toThrow('USB access was not granted.');
  expect(printers.android.asked).toEqual([]);
});

test('the basic text test is recorded as a job, uncertain when its write falls short', async () => {
  const { app, id, printers, printed, states } = await printingDevice({});
  const profile = profileOf('mobile');
  await printers.module.pairBluetooth(profile.address!);
  await printers.module.connectBluetooth(profile.address!);
  const bytes = testTicket('basic-1');
  const write = () => printers.module.write(`bt:${profile.address}`, bytes);
  const run = () => app.recordBasicTextTest(id, 'receipt', profile, bytes, write);

  await run();
  expect(printed()).toEqual([
    expect.stringMatching(/^KORVEL USB PRINT TEST.*Job: basic-1.*END OF KORVEL TEST$/s),
  ]);
  printers.set('mobile', { fault: 'partial' });
  await expect(run()).rejects.toThrow('Diagnostic delivery was incomplete.');
  expect(await states()).toEqual(['sent', 'unknown']);
});
