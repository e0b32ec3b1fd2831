/*
 * Edits one discount in a sheet at the top of the window while a keypad rises from the bottom. Key
 * presses and the mode and modifier controls change local state, and the amount shown or saved is
 * derived from that state and the totals passed in. Nothing reaches the caller until Apply hands
 * over a complete discount. Both panels move on one shared slide, so they arrive together.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { entryValue, loadEntry, typeKey } from '@/lib/amountEntry';
import { clamp } from '@/lib/clamp';
import {
  type DiscountMode,
  type DiscountTotals,
  discountAmountMinor,
  discountBasisMinor,
  type ItemDiscount,
} from '@/tabs/model/itemDiscount';
import { AmountKeypad } from '@/ui/keypads/AmountKeypad';
import { useSlide, useSlideStyle } from '../useSlide';
import { DiscountModeButtons } from './DiscountModeButtons';
import { DiscountValue } from './DiscountValue';
import { ExcludeModifiersSwitch } from './ExcludeModifiersSwitch';
import { SheetButton } from './SheetButton';
import { TopSheet } from './TopSheet';

interface DiscountSheetProps extends DiscountTotals {
  currency: string;
  initialValue: ItemDiscount | null;
  /** The sheet stays open when it answers false. */
  onSave(discount: ItemDiscount): unknown;
  onClose(): void;
  title?: string;
}

const KEYPAD_HEIGHT = 360;
/** The keys, with a thin margin above and below. */
const MIN_KEYPAD_HEIGHT = 292;
const KEYPAD_GAP = 20;
const MIN_HEIGHT = 280;

function DiscountSheet({ currency, initialValue, onSave, onClose, title, ...totals }: DiscountSheetProps) {
  // The initial value is read at mount only. A new discount starts as an amount of 0 that leaves
  // modifiers out.
  const [mode, setMode] = useState(initialValue?.mode ?? 'amount');
  const [excludeModifiers, setExcludeModifiers] = useState(initialValue?.excludeModifiers ?? true);
  const [entry, setEntry] = useState(() => loadEntry(initialValue?.value ?? 0));
  const sharedHeight = useWindowDimensions().height - KEYPAD_GAP;
  // The keypad gives up height first, so that the sheet keeps its 280. A window of 800 shares out
  // 780, giving a keypad of 360 and a sheet of 420; a window of 620 shares out 600, giving 320 and
  // 280.
  const keypadHeight = clamp(sharedHeight - MIN_HEIGHT, MIN_KEYPAD_HEIGHT, KEYPAD_HEIGHT);
  const height = Math.max(MIN_HEIGHT, sharedHeight - keypadHeight);
  const slide = useSlide();
  // The offset is the tallest keypad, so a shorter one also starts wholly below the window.
  const rising = useSlideStyle(slide, KEYPAD_HEIGHT);
  useEffect(() => slide.enter(), [slide]);

  const focusWhole = () => setEntry((current) => ({ ...current, focus: 'whole' }));

  function chooseMode(next: DiscountMode) {
    setMode(next);
    focusWhole();
  }

  // A 'foc' discount is saved with value 0, whatever was typed before the mode was chosen. The
  // answer of onSave is not awaited, so only an immediate false keeps the sheet open; a promise
  // counts as success.
  function apply() {
    const terms = { mode, excludeModifiers, value: mode === 'foc' ? 0 : entryValue(entry) };
    if (onSave({ ...terms, amountMinor: discountAmountMinor(terms, totals) }) !== false) onClose();
  }

  return (
    <TopSheet
      slide={slide}
      title={title ?? 'Add discount to item'}
      label="Add a discount to this item"
      closeLabel="Close discount editor"
      style={{ height }}
      onDismiss={onClose}
      keypad={
        <Animated.View style={rising}>
          <AmountKeypad
            disabled={mode === 'foc'}
            onPress={(key) => setEntry((current) => typeKey(current, key))}
            style={{ height: keypadHeight }}
          />
        </Animated.View>
      }
    >
      <DiscountValue
        mode={mode}
        entry={entry}
        basisMinor={discountBasisMinor(excludeModifiers, totals)}
        currency={currency}
        onPress={focusWhole}
      />
      <View style={styles.footer}>
        <ExcludeModifiersSwitch checked={excludeModifiers} onChange={setExcludeModifiers} />
        <DiscountModeButtons value={mode} onChange={chooseMode} />
        <SheetButton label="Apply discount" onPress={apply} />
      </View>
    </TopSheet>
  );
}

/** Sets the discount of a line, a tab or a table. */
export function ItemDiscountEditor({ visible, ...sheet }: DiscountSheetProps & { visible: boolean }) {
  // Unmounting drops the typed entry, so each opening starts again from initialValue.
  return visible && <DiscountSheet {...sheet} />;
}

const styles = StyleSheet.create({
  footer: { flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'space-between', padding: 16 },
});
