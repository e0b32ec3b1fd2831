import { memo, type ReactNode } from 'react';
import { View } from 'react-native';
import { Pressable } from '@/ui/buttons/Pressable';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { Text } from '@/ui/Text';
import { textScale } from '@/ui/textScale';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { cardLabel, type ItemCardView } from '../../model/itemCardView';
import { CardFooter } from './CardFooter';
import { cardBackground, cardInk, lightCardBorder } from './cardColors';
import { cardMeasures } from './cardMeasures';

interface ItemCardProps {
  item: ItemCardView;
  cardWidth: number;
  cardHeight: number;
  currency: string;
  /** Only for a card that can be ordered. */
  onPress(item: ItemCardView): void;
  onLongPress?(item: ItemCardView): void;
  selected?: boolean;
  /** The card is being arranged, and does not dim under the finger. */
  arranging?: boolean;
  /** The card is being dragged. */
  isDragGhost?: boolean;
}

const RADIUS = 11;
const OUTLINE_OFFSET = 6;

interface CardSurfaceProps {
  item: ItemCardView;
  width: number;
  height: number;
  children: ReactNode;
}

function CardSurface({ item, children, ...size }: CardSurfaceProps) {
  const { mode } = useTheme();
  const styles = useStyles();
  const backgroundColor = cardBackground(item, mode);
  if (mode === 'light') {
    return (
      <View style={[styles.flat, size, { backgroundColor, borderColor: lightCardBorder(item) }]}>
        {children}
      </View>
    );
  }
  return (
    <GlassSurface
      {...size}
      backgroundColor={backgroundColor}
      borderRadius={RADIUS}
      angle={-78.75}
      glassEffect={item.darkBevel}
    >
      {children}
    </GlassSurface>
  );
}

export const ItemCard = memo(function ItemCard(props: ItemCardProps) {
  const {
    item,
    cardWidth,
    cardHeight,
    currency,
    onPress,
    onLongPress,
    selected = false,
    isDragGhost,
  } = props;
  const styles = useStyles();
  const ink = cardInk(item, useTheme().mode);
  const scale = textScale();
  const measures = cardMeasures(cardWidth / scale, cardHeight / scale);
  return (
    <Pressable
      role="button"
      aria-label={cardLabel(item, currency)}
      aria-selected={selected}
      onPress={() => item.status === 'active' && !isDragGhost && onPress(item)}
      onLongPress={onLongPress && (() => onLongPress(item))}
      delayLongPress={400}
      style={({ pressed }) => pressed && !props.arranging && styles.pressed}
    >
      <CardSurface item={item} width={cardWidth} height={cardHeight}>
        <View style={[styles.content, { padding: measures.inset }]}>
          <Text
            size={measures.type.title}
            weight="medium"
            color={ink.primary}
            numberOfLines={measures.isLow ? 1 : 2}
            style={item.status === 'out_of_stock' && styles.struck}
          >
            {item.title}
          </Text>
          <CardFooter item={item} currency={currency} ink={ink} measures={measures} />
        </View>
      </CardSurface>
      {selected && !isDragGhost && <View style={styles.outline} />}
    </Pressable>
  );
});

const useStyles = themedStyles(({ colors, dark }) => ({
  flat: { borderRadius: RADIUS, borderWidth: 1, overflow: 'hidden' },
  pressed: { opacity: 0.78 },
  content: { flex: 1, justifyContent: 'space-between' },
  struck: { textDecorationLine: 'line-through' },
  outline: {
    position: 'absolute',
    inset: -OUTLINE_OFFSET,
    borderWidth: 3,
    borderRadius: RADIUS + OUTLINE_OFFSET,
    borderColor: dark ? '#FFFFFF' : colors.primaryText,
    pointerEvents: 'none',
  },
}));
