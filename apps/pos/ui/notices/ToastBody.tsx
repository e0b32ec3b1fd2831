import { ChartBarIcon } from 'phosphor-react-native/src/icons/ChartBar';
import { CheckIcon } from 'phosphor-react-native/src/icons/Check';
import { CoffeeIcon } from 'phosphor-react-native/src/icons/Coffee';
import { InfoIcon } from 'phosphor-react-native/src/icons/Info';
import { UserIcon } from 'phosphor-react-native/src/icons/User';
import { XIcon } from 'phosphor-react-native/src/icons/X';
import { StyleSheet, View } from 'react-native';
import { customerErrorMessage } from '@/lib/posErrorMessages';
import { Pressable } from '../buttons/Pressable';
import { Touchable } from '../buttons/Touchable';
import { layout } from '../layout';
import { Text } from '../Text';
import { useTheme } from '../theme/useTheme';
import type { Notice, NoticeAction, NoticeKind } from './notice';

const BADGES = {
  info: { Icon: InfoIcon, color: 'primaryUI' },
  staff: { Icon: UserIcon, color: 'primaryUI' },
  break: { Icon: CoffeeIcon, color: 'positiveBackground' },
  error: { Icon: XIcon, color: 'negativeColor' },
  success: { Icon: CheckIcon, color: 'positiveBackground' },
  register: { Icon: ChartBarIcon, color: 'positiveBackground' },
} as const;

/** Enough for a refusal that says what to do. */
const SMALL_MESSAGE_LINES = 3;

function Actions({ actions }: { actions: NoticeAction[] }) {
  return (
    <View style={styles.actions}>
      {actions.map(({ label, onPress, disabled }) => (
        <Touchable key={label} onPress={onPress} disabled={disabled} style={styles.action}>
          <Text size={14} lineHeight={18} weight="medium" style={disabled && styles.dimmed}>
            {label}
          </Text>
        </Touchable>
      ))}
    </View>
  );
}

function Badge({ kind, Icon = BADGES[kind].Icon }: { kind: NoticeKind; Icon?: typeof InfoIcon }) {
  const { colors } = useTheme();
  return (
    <View style={[layout.centered, styles.badge, { backgroundColor: colors[BADGES[kind].color] }]}>
      <Icon size={20} weight="bold" color={colors.onPrimaryButton} />
    </View>
  );
}

interface FoldedToastProps {
  notice: Notice;
  hasTitle: boolean;
  onUnfold(): void;
}

/** Only says that there is something to read. */
export function FoldedToast({ notice, hasTitle, onUnfold }: FoldedToastProps) {
  return (
    <Pressable
      role="button"
      aria-label={notice.title}
      aria-expanded={false}
      onPress={onUnfold}
      style={[styles.folded, hasTitle && styles.titled]}
    >
      {/* An error's own cross would look like a button that closes something. */}
      <Badge kind={notice.kind} Icon={InfoIcon} />
      {hasTitle && (
        <Text size={13} lineHeight={16} weight="medium" numberOfLines={2} style={layout.shrink}>
          {customerErrorMessage(notice.title)}
        </Text>
      )}
    </Pressable>
  );
}

interface ToastBodyProps {
  notice: Notice;
  persistent: boolean;
  onClose(): void;
}

export function ToastBody({ notice, persistent, onClose }: ToastBodyProps) {
  const { colors } = useTheme();
  const { kind, title, message, actions = [], onPress } = notice;
  const bodyStyle = [styles.body, persistent ? styles.large : styles.small];

  const content = (
    <>
      <Badge kind={kind} />
      <View style={layout.shrink}>
        <View style={styles.heading}>
          <View style={styles.texts}>
            <Text
              weight="medium"
              lineHeight={18}
              numberOfLines={persistent ? undefined : 1}
              style={layout.shrink}
            >
              {customerErrorMessage(title)}
            </Text>
            {!!message && (
              <Text
                size={14}
                lineHeight={18}
                color="secondaryText"
                numberOfLines={persistent ? undefined : SMALL_MESSAGE_LINES}
              >
                {customerErrorMessage(message)}
              </Text>
            )}
          </View>
          {persistent && (
            <Touchable
              aria-label="Dismiss notification"
              hitSlop={12}
              onPress={onClose}
              style={[layout.centered, styles.close]}
            >
              <XIcon size={16} color={colors.secondaryText} />
            </Touchable>
          )}
        </View>
        {actions.length > 0 && <Actions actions={actions} />}
      </View>
    </>
  );

  if (!onPress) return <View style={bodyStyle}>{content}</View>;
  const press = () => {
    onPress();
    onClose();
  };
  return (
    <Pressable role="button" aria-label={title} onPress={press} style={bodyStyle}>
      {content}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  body: { flexDirection: 'row', minHeight: 60, gap: 10 },
  large: { paddingHorizontal: 18, paddingVertical: 16, alignItems: 'flex-start' },
  small: { paddingLeft: 12, paddingRight: 24, paddingVertical: 12, alignItems: 'center' },
  folded: { flexDirection: 'row', alignItems: 'center', padding: 4 },
  titled: { gap: 10, paddingRight: 16 },
  badge: { width: 37, height: 37, borderRadius: 19 },
  heading: { flexDirection: 'row', justifyContent: 'space-between', gap: 8 },
  texts: { flexShrink: 1, gap: 3 },
  close: { width: 20, height: 20 },
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    columnGap: 16,
    marginTop: 8,
  },
  action: { minHeight: 36, justifyContent: 'center' },
  dimmed: { opacity: 0.4 },
});
