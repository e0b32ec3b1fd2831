/*
 * Gathers the outcome of a Vitest run once it has ended and writes it as one JSON object to the
 * path given to the constructor. Errors from outside the tests come first, then each module adds
 * its own errors, those of its suites and those of its failed tests.
 */
import { writeFileSync } from 'node:fs';
import type { Reporter, SerializedError, TestModule } from 'vitest/node';

export interface UnitReport {
  passed: number;
  failures: string[];
}

/**
 * Gives one entry per error, so a test that fails with two errors counts as two failures.
 */
const describe = (place: string, errors: readonly SerializedError[]) =>
  errors.map(({ stack, message }) => `${place}\n${stack || message}`);

/** Writes a `UnitReport`, with what failed outside of any test: a hook, or a promise nobody awaited. */
export class UnitReporter implements Reporter {
  constructor(private readonly path: string) {}

  onTestRunEnd(modules: readonly TestModule[], unhandledErrors: readonly SerializedError[]) {
    const failures = unhandledErrors.flatMap((error) =>
      describe(`${error.VITEST_TEST_PATH ?? 'The test run'}, outside of its tests`, [error]),
    );
    const report: UnitReport = { passed: 0, failures };
    for (const module of modules) {
      const { relativeModuleId, children } = module;
      report.passed += [...children.allTests('passed')].length;
      report.failures.push(...describe(relativeModuleId, module.errors()));
      for (const suite of children.allSuites())
        report.failures.push(...describe(`${relativeModuleId}: ${suite.fullName}`, suite.errors()));
      for (const test of children.allTests('failed'))
        report.failures.push(
          ...describe(`${relativeModuleId}: ${test.fullName}`, test.result().errors ?? []),
        );
    }
    writeFileSync(this.path, JSON.stringify(report));
  }
}
