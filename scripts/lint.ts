// The rules that the general linter cannot express.
import { checkLayers } from './checks/layers';
import { checkLazySkia } from './checks/lazySkia';
import { readAppSources } from './checks/sources';
import { checkTabletFaults } from './checks/tabletFaults';
import { checkWorklets } from './checks/worklets';

const sources = readAppSources();
const findings = [
  ...checkLayers(sources),
  ...checkTabletFaults(sources),
  ...checkWorklets(sources),
  ...checkLazySkia(sources),
];
for (const finding of findings) console.error(`apps/pos/${finding}`);
// Setting the code rather than calling `process.exit` lets Node finish writing the findings first.
// A single finding is enough to make the script fail.
process.exitCode = findings.length > 0 ? 1 : 0;
