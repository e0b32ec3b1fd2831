/*
 * Defines the diagnostics on offer, in the order in which they are listed, each with its texts
 * and, where it prints, the function that does so. The views draw a row for each entry, so adding
 * one here is enough to show it.
 */
import {
  type TestPrint,
  testBasicText,
  testBluetoothCompatibility,
  testFullTicket,
  testImage,
  testLayout,
  testZReport,
} from '../../data/set-up/testPrints';

export interface Diagnostic {
  /**
   * Serves as the React key of its row, so it must be unique. It is also lowercased into labels:
   * 'Basic text' gives 'Print basic text test'.
   */
  title: string;
  description: string;
  /** The cash drawer has a panel in place of a print. */
  test?: TestPrint;
}

/**
 * The lack of a `test`, not the title, is what leads to the drawer settings; any further entry
 * without one would open the same panel.
 */
export const DIAGNOSTICS: Diagnostic[] = [
  { title: 'Cash drawer', description: 'Choose its connection and send an open command.' },
  {
    title: 'Receipt layout',
    description: 'Choose a printer to test its saved receipt settings.',
    test: testLayout,
  },
  {
    title: 'Z-report test',
    description: 'Print the channel tables with six-digit amounts up to £999,999.99.',
    test: testZReport,
  },
  {
    title: 'Image printing',
    description: 'Choose a printer for a short image test. No black backgrounds or cutting.',
    test: testImage,
  },
  {
    title: 'Full delivery ticket',
    description: 'Print the full delivery sample with your saved design. No black backgrounds or cutting.',
    test: testFullTicket,
  },
  {
    title: 'Bluetooth compatibility',
    description:
      'Test a paired printer using an unauthenticated Bluetooth serial connection. Normal printing settings are unchanged.',
    test: testBluetoothCompatibility,
  },
  {
    title: 'Basic text',
    description: 'Choose a printer for a simple connection test. No images or cutting.',
    test: testBasicText,
  },
];
