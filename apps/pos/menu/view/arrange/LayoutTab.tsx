/*
 * Offers quick layouts for the whole category and a width and height for the selected card. Both
 * parts report a choice through callbacks and show the current one from props.
 */
import { Fragment } from 'react';
import { SmallText } from '@/ui/Text';
import { type QuickLayoutStyle, quickLayouts } from '../../model/arrange/quickLayout';
import type { CardSize } from '../../model/cardGridLayout';
import { ArrangeSection, OptionTrack } from './OptionTrack';

/**
 * Card sizes in grid cells, in steps of half a cell.
 */
const SPANS = [0.5, 1, 1.5, 2, 2.5, 3].map((value) => ({ value, label: String(value) }));
/**
 * Pairs each field of CardSize with its visible name, so one track definition serves both.
 */
const DIMENSIONS = [
  ['widthSpan', 'Width'],
  ['heightSpan', 'Height'],
] as const;

export interface LayoutTabProps {
  selectedQuickLayout: QuickLayoutStyle | null;
  selectedSize: CardSize;
  onApplyLayout(style: QuickLayoutStyle): void;
  /**
   * Receives both spans even when one was tapped: with 2 by 1 selected, choosing height 1.5 sends
   * width 2 and height 1.5.
   */
  onSizeSelect(size: CardSize): void;
  busy: boolean;
}

export function LayoutTab({
  selectedQuickLayout,
  selectedSize,
  onApplyLayout,
  onSizeSelect,
  busy,
}: LayoutTabProps) {
  return (
    <>
      <ArrangeSection title="Quick layout">
        <OptionTrack
          rerolls
          options={quickLayouts}
          selected={selectedQuickLayout}
          onSelect={onApplyLayout}
          describe={(label) => `Apply ${label} layout to this category`}
          disabled={busy}
        />
      </ArrangeSection>
      <ArrangeSection title="Card size">
        {DIMENSIONS.map(([span, name]) => (
          <Fragment key={span}>
            <SmallText>{name}</SmallText>
            <OptionTrack
              options={SPANS}
              selected={selectedSize[span]}
              onSelect={(value) => onSizeSelect({ ...selectedSize, [span]: value })}
              describe={(label) => `${name} ${label} cells`}
              disabled={busy}
            />
          </Fragment>
        ))}
      </ArrangeSection>
    </>
  );
}
