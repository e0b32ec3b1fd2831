import { useCallback, useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import type { Size } from '@/lib/geometry';

const UNMEASURED: Size = { width: 0, height: 0 };

/** A view's size and the `onLayout` that measures it. A view that only moves causes no redraw. */
export function useMeasuredSize(initial = UNMEASURED): [Size, (event: LayoutChangeEvent) => void] {
  const [size, setSize] = useState(initial);
  const onLayout = useCallback(({ nativeEvent }: LayoutChangeEvent) => {
    const { width, height } = nativeEvent.layout;
    setSize((known) => (known.width === width && known.height === height ? known : { width, height }));
  }, []);
  return [size, onLayout];
}
