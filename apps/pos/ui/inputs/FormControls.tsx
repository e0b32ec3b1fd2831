import type { ReactNode } from 'react';
import { type TextInputProps, View } from 'react-native';
import { GlassButton } from '../buttons/GlassButton';
import { Touchable } from '../buttons/Touchable';
import { lightWhiteControlStyle } from '../buttons/whiteControl';
import { layout } from '../layout';
import { PosModal } from '../modals/PosModal';
import { PosModalPanel } from '../modals/PosModalPanel';
import { SessionToastStack } from '../notices/SessionToastStack';
import { Text, type TextProps } from '../Text';
import { fonts } from '../theme/fonts';
import { themedStyles } from '../theme/themedStyles';
import { useTheme } from '../theme/useTheme';
import { TextField } from './TextField';

export function Label({ muted = false, ...text }: TextProps & { muted?: boolean }) {
  return <Text weight="medium" color={muted ? 'secondaryText' : 'primaryText'} {...text} />;
}

interface ButtonProps {
  label: string;
  onPress(): void;
  selected?: boolean;
  primary?: boolean;
  disabled?: boolean;
  icon?: ReactNode;
}

export function Button({
  label,
  onPress,
  selected = false,
  primary = false,
  disabled = false,
  icon,
}: ButtonProps) {
  const { colors, mode } = useTheme();
  const styles = useStyles();
  const filled = primary || selected;
  const restingFill = mode === 'dark' ? 'rgba(255,255,255,0.07)' : 'rgba(255,255,255,0.4)';
  return (
    <View style={disabled && styles.dimmed}>
      <GlassButton
        aria-label={label}
        aria-selected={selected}
        disabled={disabled}
        onPress={onPress}
        height={38}
        borderRadius={10}
        angle={-45}
        blurIntensity={0}
        glassEffect={0.4}
        backgroundColor={filled ? colors.primaryUI : restingFill}
      >
        <View style={[layout.row, styles.buttonContent]}>
          {icon}
          <Label color={filled ? 'white' : 'primaryText'}>{label}</Label>
        </View>
      </GlassButton>
    </View>
  );
}

/** A text field under its label. */
export function Input({ label, style, ...field }: TextInputProps & { label: string }) {
  const { colors } = useTheme();
  const styles = useStyles();
  return (
    <View style={styles.labelled}>
      <Label muted size={13}>
        {label}
      </Label>
      <View style={styles.inputBox}>
        <TextField
          {...field}
          aria-label={label}
          placeholderTextColor={colors.inputPlaceholder}
          style={[styles.field, style]}
        />
      </View>
    </View>
  );
}

interface ModalProps {
  title: string;
  children: ReactNode;
  onClose(): void;
  width?: number;
}

/** Shown for as long as it is mounted. */
export function Modal({ title, children, onClose, width = 560 }: ModalProps) {
  const styles = useStyles();
  return (
    <PosModal visible onClose={onClose}>
      <PosModalPanel style={[styles.panel, { width }]}>
        <View style={[layout.row, styles.header]}>
          <Label role="heading" size={21} style={layout.shrink}>
            {title}
          </Label>
          <Touchable aria-label="Close" onPress={onClose} style={styles.close}>
            <Label>✕</Label>
          </Touchable>
        </View>
        {children}
      </PosModalPanel>
      <SessionToastStack />
    </PosModal>
  );
}

const useStyles = themedStyles(({ colors, mode }) => ({
  dimmed: { opacity: 0.4 },
  buttonContent: { paddingHorizontal: 14, gap: 7 },
  labelled: { gap: 7 },
  inputBox: {
    borderRadius: 10,
    backgroundColor: colors.inputBackground,
    ...lightWhiteControlStyle(mode, colors.inputBackground),
  },
  field: {
    minHeight: 44,
    paddingHorizontal: 12,
    paddingVertical: 10,
    fontFamily: fonts.regular,
    fontSize: 16,
    color: colors.primaryText,
    includeFontPadding: false,
  },
  panel: { maxWidth: '95%', maxHeight: '95%', padding: 24, gap: 18 },
  header: { justifyContent: 'space-between' },
  close: { padding: 8 },
}));
