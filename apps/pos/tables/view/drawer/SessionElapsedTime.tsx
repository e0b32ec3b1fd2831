import { StyleSheet } from 'react-native';
import { Text } from '@/ui/Text';
import { useTickingNow } from '@/ui/useTickingNow';
import { elapsedText } from '../../model/tableSession';

/** How long a party has sat. Its tick redraws nothing but this text. */
export function SessionElapsedTime({ startedAt }: { startedAt: string }) {
  const elapsedMs = useTickingNow(1000) - Date.parse(startedAt);
  if (Number.isNaN(elapsedMs)) return null;
  return (
    <Text
      role="timer"
      aria-label="Table active time"
      size={16}
      weight="medium"
      color="secondaryText"
      allowFontScaling={false}
      style={styles.time}
    >
      {elapsedText(elapsedMs)}
    </Text>
  );
}

const styles = StyleSheet.create({
  time: { width: 88, lineHeight: 24, textAlign: 'right', fontVariant: ['tabular-nums'] },
});
