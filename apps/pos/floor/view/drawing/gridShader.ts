import { Skia } from '@shopify/react-native-skia';

/** Dots at every multiple of the spacing, growing and shrinking with the zoom. Null if it does not compile. */
export const gridShader = Skia.RuntimeEffect.Make(`
  uniform float2 offset;
  uniform float zoom;
  uniform float4 ink;
  uniform float gridSpacing;

  half4 main(float2 pixel) {
    // Less half a pixel, or on a coarse screen whole rows of dots would fall between its pixels.
    float2 world = (pixel - 0.5 - offset) / zoom;
    float2 fromDot = mod(world + gridSpacing / 2, gridSpacing) - gridSpacing / 2;
    float alpha = ink.a * (1 - smoothstep(0.5, 0.75, length(fromDot)));
    return half4(ink.rgb * alpha, alpha);
  }
`);
