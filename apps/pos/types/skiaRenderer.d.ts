// Skia keeps the types of its modules apart from the modules.
declare module '@shopify/react-native-skia/lib/module/sksg/Reconciler' {
  export { SkiaSGRoot } from '@shopify/react-native-skia/lib/typescript/src/sksg/Reconciler';
}
