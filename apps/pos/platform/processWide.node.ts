import { loadingProcess } from './testing/appProcess';

const { values } = loadingProcess();

export function processWide<Value>(name: string, create: () => Value): Value {
  if (!values.has(name)) values.set(name, create());
  return values.get(name) as Value;
}
