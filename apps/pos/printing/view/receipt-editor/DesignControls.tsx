/*
 * Draws the form that edits a receipt design: preset tabs above a scrolling list of appearance and
 * readability rows. It holds no design of its own. Each row shows a value from the design passed
 * in and sends back just the changed field, while a preset hands over a whole design. The only
 * state here is whether a slider is being dragged.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { layout } from '@/ui/layout';
import { PillTabs } from '@/ui/tabs/PillTabs';
import {
  type ReceiptDesign,
  receiptDesignMaxFontSize,
  receiptDesignMinFontSize,
  receiptDesignPresets,
} from '../../model/receipt/receiptDesign';
import { layoutBounds } from '../../model/receipt/receiptLayout';
import { FramedList } from '../controls/lists';
import { Hint } from '../controls/texts';
import { ChoiceRow, SeparatorRow, SliderRow, ToggleRow } from './designRows';

/**
 * Tabs carry the preset's number, and picking one looks it up at that number minus one, so preset
 * 2 must be second in the list. A number with no entry hands back the current design.
 */
const PRESETS = receiptDesignPresets.map(({ preset }) => ({ value: preset, label: `Preset ${preset}` }));
const PADDINGS = ([10, 20, 30] as const).map((value) => ({ value, label: `${value} px` }));
const FONTS = [
  { value: 'normal', label: 'Regular' },
  { value: 'mono', label: 'Monospaced' },
] as const;
/**
 * The line part is laid over the row's sample line, so each choice shows its own thickness.
 */
const THICKNESSES = ([1, 2, 3] as const).map((value) => ({
  value,
  label: `${value} dot separator`,
  line: { borderTopWidth: value },
}));
/**
 * Dashed has its own toggle, so while that is on neither of these is marked as chosen. Picking one
 * of them turns the toggle off, and switching the toggle off goes to solid, even if dotted was
 * chosen before.
 */
const LINE_STYLES = (['solid', 'dotted'] as const).map((value) => ({
  value,
  label: `${value} separator`,
  line: { borderStyle: value },
}));

/**
 * Each name must be a numeric field of the design, and all of them share one pair of size limits.
 */
const TEXT_SIZES = [
  ['headerFontSize', 'Header text size'],
  ['customerFontSize', 'Customer text size'],
  ['itemFontSize', 'Item text size'],
  ['modifierFontSize', 'Modifier text size'],
  ['summaryFontSize', 'Order summary text size'],
  ['noteFontSize', 'Note text size'],
] as const;

const [MIN_LINE_HEIGHT, MAX_LINE_HEIGHT] = layoutBounds.lineHeight;

interface DesignControlsProps {
  design: ReceiptDesign;
  change(fields: Partial<ReceiptDesign>): void;
  onPreset(preset: ReceiptDesign): void;
  disabled: boolean;
}

export function DesignControls({ design, change, onPreset, disabled }: DesignControlsProps) {
  // Keeps the list from scrolling under a finger that is dragging a slider.
  const [isSliding, setSliding] = useState(false);
  // Builds the props that bind a row to one design field, with the value and its change handler
  // typed alike. Props written after the spread win, which is how the highlight toggle stays
  // disabled while indents are off.
  const field = <Name extends keyof ReceiptDesign>(name: Name) => ({
    value: design[name],
    onChange: (value: ReceiptDesign[Name]) => change({ [name]: value }),
    disabled,
  });

  return (
    <>
      <View style={styles.presets}>
        <PillTabs
          equalWidth
          label="Start from a preset"
          horizontalPadding={4}
          options={PRESETS}
          value={design.preset}
          disabled={disabled}
          onChange={(preset) => onPreset(receiptDesignPresets[preset - 1] ?? design)}
        />
      </View>
      <ScrollView scrollEnabled={!isSliding} style={layout.fill} contentContainerStyle={styles.groups}>
        <Hint>Appearance</Hint>
        <FramedList>
          <ChoiceRow label="Side padding" options={PADDINGS} {...field('padding')} />
          <ToggleRow label="Use indents" {...field('useIndents')} />
          <ToggleRow
            label="Highlight indents"
            {...field('highlightIndents')}
            disabled={disabled || !design.useIndents}
          />
          <ToggleRow label="Hide logo" {...field('hideLogo')} />
          <ToggleRow label="Hide footer" {...field('hideFooter')} />
          <ToggleRow
            label="Dashed separators"
            value={design.separatorStyle === 'dashed'}
            disabled={disabled}
            onChange={(dashed) => change({ separatorStyle: dashed ? 'dashed' : 'solid' })}
          />
          <SeparatorRow label="Separator thickness" options={THICKNESSES} {...field('separatorThickness')} />
          <SeparatorRow label="Separator style" options={LINE_STYLES} {...field('separatorStyle')} />
        </FramedList>
        <Hint style={styles.laterTitle}>Readability</Hint>
        <FramedList>
          <ToggleRow label="Bold titles" {...field('boldTitles')} />
          <ChoiceRow label="Font" options={FONTS} {...field('font')} />
          {TEXT_SIZES.map(([name, label]) => (
            <SliderRow
              key={name}
              label={label}
              minimum={receiptDesignMinFontSize}
              maximum={receiptDesignMaxFontSize}
              onSlidingChange={setSliding}
              {...field(name)}
            />
          ))}
          <SliderRow
            label="Line height"
            minimum={MIN_LINE_HEIGHT}
            maximum={MAX_LINE_HEIGHT}
            step={0.05}
            onSlidingChange={setSliding}
            {...field('lineHeight')}
          />
        </FramedList>
      </ScrollView>
    </>
  );
}

const styles = StyleSheet.create({
  presets: { paddingHorizontal: 12, paddingBottom: 8 },
  groups: { gap: 8, paddingHorizontal: 12, paddingVertical: 8 },
  laterTitle: { marginTop: 8 },
});
