import { describe, expect, it } from 'vitest';
import { checkLayers } from './layers';
import { parseSources } from './sources';
import { checkTabletFaults } from './tabletFaults';
import { checkWorklets } from './worklets';

describe('layers', () => {
  it.each([
    ['order/model/a.ts', `import { x } from '../data/b'`, 'model may not import data'],
    ['order/data/a.ts', `import { x } from '@/menu/view/B'`, 'data may not import view'],
    ['payments/data/a.ts', `import type { X } from '@/order/data/b'`, 'stands above'],
    ['payments/model/a.ts', `import type { X } from '@/order/model/b'`, 'stands above'],
    ['session/view/A.tsx', `import { X } from '@/tabs/view/B'`, 'stands above'],
    ['order/view/A.tsx', `import { X } from '@/app/shell/B'`, 'stands above'],
    ['ui/A.tsx', `import type { X } from '@/order/model/b'`, 'ui may not import model'],
    ['order/model/a.ts', `import { useState } from 'react'`, 'model may not draw'],
    ['order/view/A.tsx', `import { Platform } from 'react-native'`, 'only platform/ may use Platform'],
    ['order/view/A.web.tsx', '', 'twins belong in platform/'],
    ['platform/network.ts', `import './simulator/tablet'`, 'for the browser only'],
    ['order/data/a.ts', `fetch('/x')`, 'use deviceFetch'],
  ])('refuses in %s: %s', (path, text, problem) => {
    expect(checkLayers(parseSources({ [path]: text }))).toEqual([expect.stringContaining(problem)]);
  });

  it('lets imports point down, also between features', () => {
    const sources = parseSources({
      'order/view/A.tsx': `import '@/menu/data/a'; import '@/ui/B'; import './C'`,
      'order/data/a.ts': `import '@/menu/model/a'; import '@/backend/rpc'; import '@/platform/keyValue'`,
      'payments/data/a.ts': `import '@/printing/model/a'; import '@/tabs/data/b'`,
      'platform/network.web.ts': `import './simulator/tablet'`,
    });
    expect(checkLayers(sources)).toEqual([]);
  });
});

describe('faults that only a tablet shows', () => {
  const check = (code: string, path = 'order/view/A.tsx') =>
    checkTabletFaults(parseSources({ [path]: code }));

  it.each([
    ['new Intl.RelativeTimeFormat()', 'Hermes has no Intl.RelativeTimeFormat'],
    ['rows.toSorted()', 'Hermes may lack toSorted'],
    ['a.id.localeCompare(b.id)', 'use compareText'],
    ['<TouchableOpacity role="tab" />', 'use Touchable'],
    ['<TextInput value="" />', 'use TextField'],
    ['<ScrollView aria-label="Rooms" />', 'use accessibilityLabel'],
    [`<Text style={{ fontStyle: 'italic' }} />`, 'the system face'],
    [`<Text style={styles.a} />; const styles = { a: { pointerEvents: 'none' } }`, 'put it in a View'],
  ])('finds the fault in %s', (code, problem) => {
    expect(check(code)).toEqual([expect.stringContaining(problem)]);
    expect(check(code, 'platform/A.web.tsx')).toEqual([]);
  });
});

describe('worklets', () => {
  const check = (code: string) =>
    checkWorklets(
      parseSources({
        'lib/maths.ts': `export const plain = () => 1; export function marked() { 'worklet'; return 1; }`,
        'ui/A.tsx': `import { plain, marked } from '@/lib/maths'; function A() { ${code} }`,
      }),
    );

  it.each([
    'useAnimatedStyle(() => ({ top: plain() }))',
    'useAnimatedScrollHandler({ onScroll() { plain(); } })',
    'Gesture.Pan().onUpdate(() => [1].map(plain)).onEnd(() => {})',
    `const local = useCallback(() => 1, []); const own = () => { 'worklet'; local(); }`,
    'const [, setOpen] = useState(); withTiming(1, {}, () => setOpen(false))',
  ])('finds the fault in %s', (code) => {
    expect(check(code)).toEqual([expect.stringContaining('not a worklet')]);
  });

  it('finds a default that its thread does not reach', () => {
    const code = `const own = (a: number, b = LIMIT, c = 1) => { 'worklet'; return a + b + c; }`;
    const sources = parseSources({ 'ui/a.ts': `const LIMIT = 2; ${code}` });
    expect(checkWorklets(sources)).toEqual([expect.stringContaining('LIMIT')]);
  });

  it.each([
    'useDerivedValue(() => { const plain = () => 2; return plain() + marked(); })',
    'Gesture.Tap().onEnd(() => scheduleOnRN(plain))',
    'Gesture.Tap().onEnd(() => plain()).runOnJS(true)',
    'useEffect(() => { top.value = withTiming(plain()); })',
  ])('accepts %s', (code) => {
    expect(check(code)).toEqual([]);
  });
});
