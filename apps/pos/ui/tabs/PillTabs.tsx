/*
 * Draws a row of options over one sliding highlight. Each option reports its width on layout,
 * `useSegmentFrame` adds the widths up into the chosen option's frame, and `PillHighlight` moves
 * there. The choice itself belongs to the caller: a press calls `onChange`, and the highlight
 * moves once a new `value` comes back.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { Pressable } from '../buttons/Pressable';
import { GlassSurface } from '../glass/GlassSurface';
import { layout } from '../layout';
import { Text } from '../Text';
import { themedStyles } from '../theme/themedStyles';
import { useTheme } from '../theme/useTheme';
import { FAINT_GLASS } from './faintGlass';
import { PillHighlight, type SegmentFrame } from './PillHighlight';

interface PillTabsProps<Value> {
  label: string;
  options: readonly { value: Value; label: string }[];
  value: Value;
  /**
   * `NoInfer` leaves `Value` to be inferred from `options` and `value`, so a handler cannot widen
   * it.
   */
  onChange(value: NoInfer<Value>): void;
  disabled?: boolean;
  height?: number;
  fontSize?: number;
  horizontalPadding?: number;
  /** Stretch across the container and share the track equally. */
  equalWidth?: boolean;
  /** In dark mode, draw the track as glass. */
  glassTrack?: boolean;
  /**
   * Has no effect together with `equalWidth`.
   */
  centerInRow?: boolean;
}

/**
 * Used for the track's padding, the highlight's top and its starting x; these must agree for the
 * highlight to cover its segment.
 */
const INSET = 3;

/** The chosen segment's frame, from the widths alone: the browser reports no layout for a view that only moves. */
function useSegmentFrame(keys: string[], chosen: string) {
  const [widths, setWidths] = useState<Record<string, number>>({});
  // An unchanged width returns the same object, so React has no new state to draw for a repeated
  // report.
  const measure = (key: string, width: number) =>
    setWidths((known) => (known[key] === width ? known : { ...known, [key]: width }));
  const before = keys.slice(0, keys.indexOf(chosen));
  // With widths 80, 64 and 90 and the third chosen, x is 3 + 80 + 64 = 147.
  const x = before.reduce((left, key) => left + (widths[key] ?? 0), INSET);
  // Until all present options are measured, x may be too small, so the width is given as 0 and the
  // highlight holds still. A `value` outside the options ends the same way.
  const isMeasured = keys.includes(chosen) && keys.every((key) => key in widths);
  const frame: SegmentFrame = { x, width: isMeasured ? (widths[chosen] ?? 0) : 0 };
  return { frame, measure };
}

/** A segmented control whose highlight slides to the chosen option. */
export function PillTabs<Value extends string | number>({
  label,
  options,
  value,
  onChange,
  disabled = false,
  height = 40,
  fontSize = 14,
  horizontalPadding = 20,
  equalWidth = false,
  glassTrack = false,
  centerInRow = false,
}: PillTabsProps<Value>) {
  const styles = useStyles();
  const isGlass = useTheme().mode === 'dark' && glassTrack;
  // Widths are kept by text, so options such as 1 and '1' must not be mixed.
  const { frame, measure } = useSegmentFrame(
    options.map((option) => String(option.value)),
    String(value),
  );
  const borderRadius = height / 2;
  // The inset is taken off above and below: a height of 40 leaves 34.
  const segmentHeight = height - 2 * INSET;
  const placement = equalWidth ? styles.stretched : centerInRow && styles.centered;

  return (
    <View
      role="tablist"
      aria-label={label}
      style={[layout.row, styles.track, placement, !isGlass && styles.sunken, { height, borderRadius }]}
    >
      {isGlass && (
        <GlassSurface
          {...FAINT_GLASS}
          angle={-82}
          height={height}
          borderRadius={borderRadius}
          style={layout.decoration}
        />
      )}
      <PillHighlight frame={frame} top={INSET} height={segmentHeight} />
      {options.map((option) => {
        const selected = option.value === value;
        return (
          <Pressable
            key={option.value}
            role="tab"
            aria-label={option.label}
            aria-selected={selected}
            disabled={disabled}
            onPress={() => onChange(option.value)}
            onLayout={({ nativeEvent }) => measure(String(option.value), nativeEvent.layout.width)}
            style={[
              layout.centered,
              equalWidth && layout.fill,
              { height: segmentHeight, paddingHorizontal: horizontalPadding },
            ]}
          >
            <Text
              size={fontSize}
              weight={selected ? 'medium' : 'regular'}
              color={selected ? 'primaryText' : 'secondaryText'}
              numberOfLines={1}
            >
              {option.label}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * `track` is by itself only as wide as its options; `stretched` and `centered` come later in the
 * style list and replace its `alignSelf`.
 */
const useStyles = themedStyles(({ dark }) => ({
  track: { padding: INSET, overflow: 'hidden', alignSelf: 'flex-start' },
  stretched: { alignSelf: 'stretch' },
  centered: { alignSelf: 'center' },
  sunken: { backgroundColor: dark ? 'rgba(0,0,0,0.2)' : 'rgba(0,0,0,0.05)' },
}));
