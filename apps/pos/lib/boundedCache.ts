/** Remembers what is costly to build. When full it starts afresh, which is enough for a handful of keys. */
export function createBoundedCache<Value>(capacity: number) {
  const values = new Map<string, Value>();
  return (key: string, build: () => Value): Value => {
    const known = values.get(key);
    if (known !== undefined) return known;
    const value = build();
    if (values.size >= capacity) values.clear();
    values.set(key, value);
    return value;
  };
}
