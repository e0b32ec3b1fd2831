import 'react-native-svg';

// The icon set is imported as source, one icon at a time, and its base passes this browser-only prop.
declare module 'react-native-svg' {
  interface SvgProps {
    className?: string;
  }
}
