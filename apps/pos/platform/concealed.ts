import type { ViewProps } from 'react-native';

/** Props for a view that keeps its layout while concealed, but cannot be seen, touched or announced. */
export function concealedProps(concealed: boolean, style?: ViewProps['style']): ViewProps {
  return {
    'aria-hidden': concealed,
    style: [style, concealed && { opacity: 0, pointerEvents: 'none' }],
  };
}

/** The same for a whole screen, whose size does not depend on its content. */
export function concealedLayerProps(concealed: boolean, style?: ViewProps['style']): ViewProps {
  return concealedProps(concealed, style);
}

/** Props for a view that something else lies over: it may show through, but is not announced and takes no focus. */
export function coveredProps(covered: boolean): ViewProps {
  return { 'aria-hidden': covered, collapsable: false };
}
