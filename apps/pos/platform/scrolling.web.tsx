import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react';
import { ScrollView, type ScrollViewProps } from 'react-native';
import { followPointer } from './dragScroll/followPointer.web';
import { followWheel } from './dragScroll/followWheel.web';
import { createScroller } from './dragScroll/scroller.web';

// The browser's own scrolling tells nobody when a finger lifts, so it is turned off and done here instead.
const MOVED_BY_SCRIPT: object = { overflowX: 'hidden', overflowY: 'hidden' };

export function DragScrollView({ ref, ...props }: ScrollViewProps & { ref?: Ref<ScrollView> }) {
  const view = useRef<ScrollView>(null);
  useImperativeHandle(ref, () => view.current as ScrollView, []);
  const latestProps = useEffectEvent(() => props);

  useEffect(() => {
    const scroller = createScroller(view.current?.getScrollableNode(), latestProps);
    const mounted = new AbortController();
    followPointer(scroller, mounted.signal);
    followWheel(scroller, mounted.signal);
    return () => {
      mounted.abort();
      scroller.halt();
    };
  }, []);

  // The scroller minds `scrollEnabled` itself. The toolkit would turn touches off, which restyles all that is inside.
  return <ScrollView {...props} scrollEnabled ref={view} style={[props.style, MOVED_BY_SCRIPT]} />;
}

export const renderDragScroll = (props: ScrollViewProps) => <DragScrollView {...props} />;

export const ownDragProps: object = { dataSet: { ownDrag: true } };
