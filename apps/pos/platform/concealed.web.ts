import type { ViewProps } from 'react-native';

// `pointer-events` is only inherited here, so a descendant could opt back in; `inert` also stops focus.
const CONCEALED = { opacity: 0, visibility: 'hidden' };

export function concealedProps(concealed: boolean, style?: ViewProps['style']): ViewProps {
  const props = { 'aria-hidden': true, inert: true, style: [style, CONCEALED] };
  return concealed ? props : { style };
}

/** The browser sets such content aside as it is, out of reach too, so neither hiding nor showing restyles it. */
const SET_ASIDE = { opacity: 0, contentVisibility: 'hidden' };

export function concealedLayerProps(concealed: boolean, style?: ViewProps['style']): ViewProps {
  return concealed ? { 'aria-hidden': true, style: [style, SET_ASIDE] } : { style };
}

export function coveredProps(covered: boolean): ViewProps {
  const props = { 'aria-hidden': true, inert: true };
  return covered ? props : {};
}
