const process = globalThis as Record<symbol, unknown>;

/** A value that outlives its module, which fast refresh may run a second time. */
export function processWide<Value>(name: string, create: () => Value): Value {
  const key = Symbol.for(name);
  process[key] ??= create();
  return process[key] as Value;
}
