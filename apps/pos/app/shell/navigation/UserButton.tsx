/*
 * Shows the current user as a glass disc with initials beside a shortened name and, if there is
 * one, a callsign. The badge's action decides only the words that a screen reader speaks; the
 * press itself is left to the caller's onPress. The two must therefore agree, or the button
 * announces something other than what it does.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { Pressable } from '@/ui/buttons/Pressable';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { Text } from '@/ui/Text';
import { useTheme } from '@/ui/theme/useTheme';
import { shortName, type UserBadge } from '../model/userBadge';

const DISC_SIZE = 40;
/**
 * Keyed by the badge's action, so a new action needs its own entry here before the lookup below
 * can use it.
 */
const ACTIONS = {
  lock: { label: 'lock POS', hint: 'Locks the POS and returns to staff PIN entry' },
  'switch-location': { label: 'switch location', hint: 'Opens location selection' },
};

export const UserButton = memo(function UserButton({
  user,
  callsign,
  onPress,
}: {
  user: UserBadge;
  callsign: string;
  onPress(): void;
}) {
  const { colors, mode } = useTheme();
  const { label, hint } = ACTIONS[user.action];
  // The spoken label uses the full name and drops empty parts: "Ana" with no callsign and the lock
  // action reads "Ana, lock POS".
  return (
    <Pressable
      role="button"
      aria-label={[user.name, callsign, label].filter(Boolean).join(', ')}
      accessibilityHint={hint}
      hitSlop={8}
      onPress={onPress}
      style={styles.button}
    >
      <GlassSurface
        width={DISC_SIZE}
        height={DISC_SIZE}
        borderRadius={DISC_SIZE / 2}
        angle={-45}
        backgroundColor={colors.bottomNavigationGlassBackground}
        blurIntensity={35}
        fitGradientToEllipse
        glassEffect={mode === 'light' ? 1 : 0.3}
      >
        <View style={styles.initials}>
          <Text size={14} weight="medium">
            {user.initials}
          </Text>
        </View>
      </GlassSurface>
      <View style={styles.names}>
        <Text size={14} weight="medium" numberOfLines={1}>
          {shortName(user.name)}
        </Text>
        {callsign ? (
          <Text size={12} lineHeight={16} color="secondaryText" numberOfLines={1}>
            {callsign}
          </Text>
        ) : null}
      </View>
    </Pressable>
  );
});

const styles = StyleSheet.create({
  button: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 12 },
  initials: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  names: { flexShrink: 1 },
});
