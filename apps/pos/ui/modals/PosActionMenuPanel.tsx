import type { ReactNode } from 'react';
import { View } from 'react-native';
import Animated from 'react-native-reanimated';
import { Touchable } from '../buttons/Touchable';
import { OverlayBlur } from '../glass/OverlayBlur';
import { LoadingIndicator } from '../LoadingIndicator';
import { layout } from '../layout';
import { Text } from '../Text';
import { themedStyles } from '../theme/themedStyles';
import { useReducedMotion } from '../useReducedMotion';
import { PosModalPanel } from './PosModalPanel';
import { usePosModalAppearance } from './posModalAppearance';
import { useMenuEntrance } from './useMenuEntrance';

export interface ActionMenuOption {
  key: string;
  label: string;
  onPress(): void;
  disabled?: boolean;
  selected?: boolean;
  destructive?: boolean;
  color?: string;
}

interface PosActionMenuPanelProps {
  title?: string;
  header?: ReactNode;
  options: ActionMenuOption[];
  /** The option that is working: it shows a spinner and every row waits. */
  busyKey?: string | null;
  disabled?: boolean;
  /** A glass card that stands by itself, instead of a modal's panel. */
  blur?: boolean;
  /** For the glass card only. */
  animateEntrance?: boolean;
}

function MenuHeading({ header, title }: Pick<PosActionMenuPanelProps, 'header' | 'title'>) {
  const styles = useStyles();
  return (
    <>
      {header}
      {!!title && (
        <Text role="heading" size={16} weight="medium" align="center" style={styles.title}>
          {title}
        </Text>
      )}
    </>
  );
}

/** The rows alone, for a menu that scrolls or resizes in a panel of its own. */
export function ActionMenuRows(menu: PosActionMenuPanelProps) {
  const { options, busyKey, disabled, header, title } = menu;
  const styles = useStyles();
  return (
    <View>
      {options.map((option, index) => (
        <Touchable
          key={option.key}
          aria-label={option.label}
          aria-selected={option.selected}
          aria-busy={option.key === busyKey}
          disabled={disabled || !!busyKey || option.disabled}
          onPress={option.onPress}
          style={[styles.row, (index > 0 || !!header || !!title) && styles.divided]}
        >
          {option.key === busyKey ? (
            <LoadingIndicator />
          ) : (
            <Text
              size={17}
              align="center"
              color={option.destructive ? 'negativeColor' : option.color}
              style={option.disabled && styles.dimmed}
            >
              {option.label}
            </Text>
          )}
        </Touchable>
      ))}
    </View>
  );
}

function GlassMenu({ animated, ...menu }: PosActionMenuPanelProps & { animated: boolean }) {
  const styles = useStyles();
  const { backgroundColor, borderRadius } = usePosModalAppearance();
  const entrance = useMenuEntrance();
  const fade = animated && entrance.fadeStyle;
  return (
    <Animated.View style={[styles.frame, styles.glass, { borderRadius }, animated && entrance.frameStyle]}>
      <OverlayBlur style={fade} />
      <Animated.View style={[animated && layout.fill, fade]}>
        <View style={[layout.decoration, { backgroundColor }]} />
        <View onLayout={animated ? entrance.onContentLayout : undefined} style={animated && styles.pinned}>
          <MenuHeading {...menu} />
          <Animated.View style={animated && entrance.rowsStyle}>
            <ActionMenuRows {...menu} />
          </Animated.View>
        </View>
        <View style={[layout.decoration, styles.rim, { borderRadius }]} />
      </Animated.View>
    </Animated.View>
  );
}

/** A menu of large rows. It closes nothing by itself. */
export function PosActionMenuPanel(menu: PosActionMenuPanelProps) {
  const styles = useStyles();
  const animated = !useReducedMotion() && menu.animateEntrance === true;
  // Keyed, since a view keeps the last values of an animated style that is taken away.
  if (menu.blur) return <GlassMenu key={String(animated)} {...menu} animated={animated} />;
  return (
    <PosModalPanel style={styles.frame}>
      <MenuHeading {...menu} />
      <ActionMenuRows {...menu} />
    </PosModalPanel>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  frame: { width: 380, maxWidth: '100%' },
  glass: { overflow: 'hidden', transformOrigin: 'left bottom' },
  pinned: { position: 'absolute', top: 0, left: 0, right: 0 },
  rim: { borderWidth: 1, borderColor: 'rgba(255,255,255,0.10)' },
  title: { paddingHorizontal: 20, paddingVertical: 24 },
  row: { minHeight: 64, padding: 17, alignItems: 'center', justifyContent: 'center' },
  divided: { borderTopWidth: 1, borderTopColor: colors.elevatedDivider },
  dimmed: { opacity: 0.4 },
}));
