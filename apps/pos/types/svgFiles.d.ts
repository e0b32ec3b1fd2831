declare module '*.svg' {
  const source: import('react-native').ImageSourcePropType;
  export default source;
}
