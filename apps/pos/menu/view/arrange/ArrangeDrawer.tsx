/*
 * Reads the arrange state, finds the selected card and hands the panel plain values and callbacks.
 * Each change goes back through edit as a function from the current arrangement to the next, so it
 * builds on the latest state and not on what was last rendered. Saving and closing are passed
 * straight through.
 */
import { useStore } from '@/lib/useStore';
import { useTheme } from '@/ui/theme/useTheme';
import type { ArrangeMode } from '../../data/arrange/arrangeMode';
import {
  type Arrangement,
  withAutomaticColors,
  withBevel,
  withColor,
  withPalette,
  withQuickLayout,
} from '../../model/arrange/arrangement';
import type { QuickLayoutStyle } from '../../model/arrange/quickLayout';
import { cardSpan } from '../../model/cardGridLayout';
import type { ItemCardView } from '../../model/itemCardView';
import type { ColorScheme } from '../../model/palettes/automaticColors';
import { ArrangeViewPanel } from './ArrangeViewPanel';

interface ArrangeDrawerProps {
  arrange: ArrangeMode;
  /** As the grid shows them. */
  cards: readonly ItemCardView[];
  width: number;
}

/** Connects the drawer's choices to the arrangement. Draws nothing outside Arrange mode. */
export function ArrangeDrawer({ arrange, cards, width }: ArrangeDrawerProps) {
  const { arrangement, selectedItemId, selectedQuickLayout, saving, grid } = useStore(arrange.state);
  const { mode } = useTheme();
  // This return has to stay below both hooks, since React needs the same hooks to run on every
  // render.
  if (!arrangement) return null;

  const { edit } = arrange;
  const { palette } = arrangement;
  // Undefined when nothing is selected or the selected item is not among the cards; the panel then
  // gets null for colour and bevel.
  const card = cards.find(({ id }) => id === selectedItemId);
  // Does nothing without a selected card. A size change passes null as layout, while colour and
  // bevel changes leave it undefined, so edit can tell the two apart; keep that difference when
  // adding a callback.
  const editCard = (change: (current: Arrangement, id: string) => Arrangement, layout?: null) =>
    card && edit((current) => change(current, card.id), layout);
  // The style goes in twice: once to compute the new arrangement and once as the second argument
  // of edit.
  const applyQuickLayout = (style: QuickLayoutStyle) =>
    edit((current) => withQuickLayout(current, style, grid), style);
  // Colours are worked out for the theme on screen now, and the grid is passed along with it.
  const applyAutomaticPalette = (scheme: ColorScheme) =>
    edit((current) => withAutomaticColors(current, scheme, mode, grid));

  return (
    <ArrangeViewPanel
      width={width}
      busy={saving}
      selectedQuickLayout={selectedQuickLayout}
      selectedSize={{ widthSpan: cardSpan(card?.widthSpan), heightSpan: cardSpan(card?.heightSpan) }}
      selectedColor={card?.colorHex ?? null}
      selectedSpectrum={card && palette.selections[card.id]}
      selectedBevel={(mode === 'dark' ? card?.darkBevel : card?.lightBevel) ?? null}
      followTheme={palette.followTheme}
      lightBorder={palette.lightBorder ?? 'light'}
      onApplyLayout={applyQuickLayout}
      onSizeSelect={(size) =>
        editCard((current, id) => ({ ...current, sizes: { ...current.sizes, [id]: size } }), null)
      }
      onApplyAutomatic={applyAutomaticPalette}
      onColorSelect={(color, selection) =>
        editCard((current, id) => withColor(current, id, color, selection))
      }
      onFollowThemeChange={(followTheme) => edit((current) => withPalette(current, { followTheme }))}
      onLightBorderSelect={(lightBorder) => edit((current) => withPalette(current, { lightBorder }))}
      onBevelSelect={(bevel) => editCard((current, id) => withBevel(current, id, bevel, mode))}
      onSave={arrange.saveArrangeView}
      onBack={arrange.closeArrangeView}
    />
  );
}
