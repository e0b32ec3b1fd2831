import type { ReactElement } from 'react';
import { ScrollView, type ScrollViewProps, type ViewProps } from 'react-native';

/**
 * A scroll view whose snapping (`snapToInterval`, `snapToOffsets`, `disableIntervalMomentum`) and drag and
 * momentum events work in the browser too, by touch, mouse drag and wheel.
 */
export const DragScrollView = ScrollView;

/** The same for a list: pass this as its `renderScrollComponent`. */
export const renderDragScroll: ((props: ScrollViewProps) => ReactElement<ScrollViewProps>) | undefined =
  undefined;

/** For a child with a drag gesture of its own, which the scroll view must leave alone. Android sees to that itself. */
export const ownDragProps: ViewProps = {};
