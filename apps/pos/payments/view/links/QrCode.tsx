/*
 * Shows a QR image in a square of fixed size, or a spinner or a short notice while there is none.
 * InkedImage recolours the image through an SVG filter, black in light mode and white in dark, and
 * leaves its light parts transparent.
 */
import { useId } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Defs, FeColorMatrix, Filter, Image } from 'react-native-svg';
import { LoadingIndicator } from '@/ui/LoadingIndicator';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';

const SIZE = 200;

/** Paints every pixel in one ink, as opaque as the pixel was dark, so that the sheet shows through the rest. */
const inkMatrix = (ink: 0 | 1) => `${`0 0 0 0 ${ink} `.repeat(3)}-0.2126 -0.7152 -0.0722 1 0`;

function InkedImage({ image }: { image: string }) {
  const dark = useTheme().mode === 'dark';
  // The filter is found by its id, so each mounted code needs one of its own.
  const id = `ink${useId()}`;
  return (
    <View role="img" aria-label="Scan QR code to pay" style={dark && styles.softened}>
      <Svg width={SIZE} height={SIZE}>
        <Defs>
          <Filter id={id}>
            <FeColorMatrix type="matrix" values={inkMatrix(dark ? 1 : 0)} />
          </Filter>
        </Defs>
        <Image href={{ uri: image }} width={SIZE} height={SIZE} filter={`url(#${id})`} />
      </Svg>
    </View>
  );
}

export function QrCode({ image, busy }: { image: string | null; busy: boolean }) {
  // Used only when there is no image: one that is already there stays on view while busy.
  const standIn = busy ? <LoadingIndicator /> : <Text color="secondaryText">QR code unavailable</Text>;
  return <View style={[layout.centered, styles.area]}>{image ? <InkedImage image={image} /> : standIn}</View>;
}

const styles = StyleSheet.create({
  area: { width: SIZE, height: SIZE },
  softened: { opacity: 0.5 },
});
