/*
 * Shows receipt markup inside an embedded page, framed as white paper with torn edges above and
 * below. The page is loaded from a fixed shell, and each change of markup is injected by script
 * rather than by loading the page again. The page answers with messages, and the heights read from
 * them go up through onHeight to the parent, which passes back the height to draw.
 */
import { memo, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Polygon, Polyline } from 'react-native-svg';
import { InlinePage, type InlinePageHandle } from '@/platform/InlinePage';
import { layout } from '@/ui/layout';
import { showNotices } from '@/ui/notices/showNotices';
import { PREVIEW_PAGE, renderScript, reportedHeight } from '../../model/receipt/previewPage';

const TOOTH_WIDTH = 16;
const EDGE_HEIGHT = 7;

const TornEdge = memo(function TornEdge({ width, side }: { width: number; side: 'top' | 'bottom' }) {
  // An even count starts and ends the line on the low points at y 6. A width of 384 gives 48
  // corners, 8 apart. The width must be at least 8, because the count is also the divisor below.
  const corners = 2 * Math.round(width / TOOTH_WIDTH);
  const line = Array.from(
    { length: corners + 1 },
    (_, index) => `${(index * width) / corners},${index % 2 ? 1 : 6}`,
  ).join(' ');
  return (
    <View style={styles[side]}>
      <Svg width={width} height={EDGE_HEIGHT}>
        <Polygon points={`${line} ${width},${EDGE_HEIGHT} 0,${EDGE_HEIGHT}`} fill="#FFFFFF" />
        <Polyline points={line} fill="none" stroke="rgba(0,0,0,0.25)" />
      </Svg>
    </View>
  );
});

interface SheetProps {
  html: string;
  width: number;
  height: number;
  /** The receipt's own height, whenever it changes. */
  onHeight(height: number): void;
}

/** A receipt on a piece of paper torn from the roll. */
export const Sheet = memo(function Sheet({ html, width, height, onHeight }: SheetProps) {
  const page = useRef<InlinePageHandle>(null);
  const [loads, setLoads] = useState(0);

  useEffect(() => {
    // Nothing can be injected before the first load. Counting loads instead of keeping a flag
    // makes this run again after a reload, when the fresh page no longer holds the receipt.
    if (loads > 0) page.current?.injectJavaScript(renderScript(html));
  }, [html, loads]);

  function follow(message: string) {
    const reported = reportedHeight(message);
    if (reported !== null) onHeight(reported);
  }

  function offerReload() {
    const message = 'Tap to reload the receipt preview.';
    showNotices([
      { kind: 'error', title: 'Preview could not load', message, onPress: () => page.current?.reload() },
    ]);
  }

  return (
    <View style={[styles.paper, { width, height }]}>
      <InlinePage
        ref={page}
        title="Receipt preview"
        html={PREVIEW_PAGE}
        onLoadEnd={() => setLoads((count) => count + 1)}
        onMessage={follow}
        onError={offerReload}
      />
      <View style={[layout.decoration, styles.sides]} />
      <TornEdge width={width} side="top" />
      <TornEdge width={width} side="bottom" />
    </View>
  );
});

/**
 * Each edge is 7 high and sits 6 outside the paper, so 1 overlaps and leaves no gap. The bottom
 * one is the same drawing flipped.
 */
const styles = StyleSheet.create({
  paper: { backgroundColor: '#FFFFFF' },
  sides: { borderLeftWidth: 0.5, borderRightWidth: 0.5, borderColor: 'rgba(0,0,0,0.12)' },
  top: { position: 'absolute', top: 1 - EDGE_HEIGHT },
  bottom: { position: 'absolute', bottom: 1 - EDGE_HEIGHT, transform: [{ scaleY: -1 }] },
});
